/*
 * Checks which server's frame number outlives a reload when the voice changes hands.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a reload asks the server that spoke last for what is new, and any other for all of its frames', async () => {
  const { storage } = await startCore({ ...pairedWithBoth(), 'mivora.webSpeechSeq': '7' });
  const { giveVoice, lastFrameOf } = await import('./browserVoice');
  const frames = () => [home, other].map((server) => lastFrameOf(server).get());
  expect(frames()).toEqual([7, 0]);
  giveVoice(home);
  expect(frames()).toEqual([7, 0]);

  // Each keeps its own number in memory. After the handover only `there` still writes to storage,
  // so `atHome` can hold 8 while the stored number stays 3.
  const [atHome, there] = [lastFrameOf(home), lastFrameOf(other)];
  giveVoice(other);
  there.set(3);
  atHome.set(8);
  expect([atHome.get(), storage.get('mivora.webSpeechSeq'), frames()]).toEqual([8, '3', [0, 3]]);
});
