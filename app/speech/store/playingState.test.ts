/*
 * Checks which single state a thread gets when one record names it in several roles.
 */
import { expect, test } from 'vitest';
import { playingState } from './playingState';
import { speechRecord } from './testSpeech';

test('a thread’s mark prefers being read over waiting, and waiting over having been left paused', () => {
  // "read" is both live and queued, and "waits" both queued and left paused, so each result shows
  // which role wins.
  const queued = ['read', 'waits'].map((session) => ({ session, title: '', at: 0, urgent: false }));
  const now = speechRecord({ live: true, session: 'read', queued, left_paused: ['waits', 'left'] });
  const states = ['read', 'waits', 'left', 'other', ''].map((session) => playingState(now, session));
  expect(states).toEqual(['speaking', 'queued', 'paused', null, null]);
  expect(playingState({ ...now, paused: true }, 'read')).toBe('paused');
});
