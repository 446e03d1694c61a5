import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a reply is replayed on the server that its id came from', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => ({}));
  const { fetchRecentSpeech } = await import('~/core/api/speech/speech');
  const { replayOnServer, speech } = await import('./speech');
  await replayOnServer(other, 7, 2);
  await fetchRecentSpeech();
  await speech.replayId(8);
  await replayOnServer(null, 9);
  expect(sent.map(({ to, body }) => [to, body])).toEqual([
    [other, { action: 'replay-id', arg: 7, sentence: 2 }],
    [other, undefined],
    [other, { action: 'replay-id', arg: 8 }],
    [home, { action: 'replay-id', arg: 9 }],
  ]);
});
