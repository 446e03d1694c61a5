import { expect, test } from 'vitest';
import { claimMic } from './oneMic';

test('whoever opens the microphone closes the one before, once', () => {
  const closed: string[] = [];
  for (const name of ['clip', 'dictation', 'search']) claimMic((why) => closed.push(`${name} ${why}`));
  expect(closed).toEqual(['clip elsewhere', 'dictation elsewhere']);
});
