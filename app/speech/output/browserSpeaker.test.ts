/*
 * Stores frame number 7 before the core starts and expects the home server to resume from it, and
 * the other paired server to start at 0.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a server that was not played last is asked for all of its frames', async () => {
  const { storage } = await startCore({ ...pairedWithBoth(), 'mivora.webSpeechSeq': '7' });
  const { lastFrameOf } = await import('./browserSpeaker');
  expect([home, home, other].map((server) => lastFrameOf(server).get())).toEqual([7, 7, 0]);
  lastFrameOf(other).set(3);
  expect([storage.get('mivora.webSpeechSeq'), lastFrameOf(home).get()]).toEqual(['3', 0]);
});
