/*
 * Checks the pure rules behind the notices: the label of a notice, the text and identity of a
 * song, the thread a swipe leads to, and the order in which lines get room. Nothing is rendered
 * and no server is asked; each test calls the functions with small literal objects. Only the swipe
 * test depends on call order, since its object remembers earlier calls.
 */
import { expect, test } from 'vitest';
import type { Notice } from '~/core/sessions/seen/noticeList';
import { translate } from '~/i18n/runtime';
import { createThreadSwipes } from './NativeNoticeMirror';
import { noticeLabel } from './noticeLabel';
import { songOf } from './SongToast';
import { linesByRank } from './stackLines';

// The row with `back` and `urgent` pins the order of the checks: the kind wins over urgency there.
test.each<[Partial<Notice>, string]>([
  [{ kind: 'new' }, 'New reply'],
  [{ kind: 'new', urgent: true }, 'Needs you'],
  [{ kind: 'waiting' }, 'Reply waiting'],
  [{ kind: 'waiting', urgent: true }, 'Needs you · waiting'],
  [{ kind: 'back', urgent: true }, 'Back'],
  [{ kind: 'news' }, 'New in this update'],
  [{ kind: 'person', from: 'Ada' }, 'Ada'],
  [{ kind: 'person', from: 'Garden' }, 'Message'],
])('%o says why it shows: %s', (notice, label) => {
  // The title is Garden, so the last row's sender equals it and the label falls back to Message
  // instead of repeating the name.
  const plain: Notice = { id: 1, session: 's', title: 'Garden', kind: 'new', urgent: false, at: 0 };
  expect(noticeLabel(translate, { ...plain, ...notice })).toBe(label);
});

test('a song is labelled by its chapter, else by its artist; a new chapter counts as a new song', () => {
  // Empty strings rather than missing fields, so each fallback has to skip them.
  const none = { uri: '', title: '', song: '', artist: '', chapter: '', media_id: '' };
  const playing = (now: object) => songOf({ now: { pos_ms: 0, ...none, ...now } } as never);
  expect(playing({ title: 'Tide.mp3', song: 'Tide', artist: 'Ada' })?.text).toBe('Ada — Tide');
  expect(playing({ uri: 'a' })?.text).toBe('a');
  // Same uri, different chapter: the key includes the chapter, so the two differ, and the chapter
  // replaces the artist in the text.
  const [one, two] = ['One', 'Two'].map((chapter) => playing({ uri: 'a', artist: 'Ada', chapter }));
  expect([one?.text, one?.key === two?.key]).toEqual(['One', false]);
  expect([playing({ pos_ms: undefined, uri: 'a' }), playing({}), songOf({ now: undefined })]).toEqual(
    Array(3).fill(undefined),
  );
});

test('a swipe back leads through the threads that were left, but never to the open one', () => {
  const swipes = createThreadSwipes();
  expect(swipes.target(false, 'a', 'b')).toBeUndefined();
  // Without a newer thread nothing is remembered either, so the history is still empty after this
  // call.
  expect(swipes.target(true, 'a', undefined)).toBeUndefined();
  // Evaluated left to right, these leave a and then b in the history.
  expect([swipes.target(true, 'a', 'b'), swipes.target(true, 'b', 'c')]).toEqual(['b', 'c']);
  // The pop yields b first, which is the open thread and is skipped, then a. That empties the
  // history, so the next call finds nothing.
  expect(swipes.target(false, 'b', undefined)).toBe('a');
  expect(swipes.target(false, 'a', undefined)).toBeUndefined();
});

test('questions get the room first, but never that of a notice in use; failures come before what is only news', () => {
  const notice = (session: string, more: Partial<Notice> = {}): Notice => {
    return { id: 1, session, title: '', kind: 'new', urgent: false, at: 0, ...more };
  };
  // Given in nearly the reverse of the expected order, so a sort that did nothing would fail.
  const notices = [notice('reply'), notice('asks', { urgent: true }), notice('held', { held: true })];
  const late = [false, true].map((failed) => ({ id: 1, text: failed ? 'refused' : 'ready', failed, server: '' }));
  const names = linesByRank(notices, late, 'song').map(
    ({ notice, news, song }) => notice?.session ?? news?.text ?? song,
  );
  // The ranks run from 0 for the held notice to 5 for the song.
  expect(names).toEqual(['held', 'asks', 'refused', 'ready', 'reply', 'song']);
});
