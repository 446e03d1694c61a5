/*
 * Each new claim closes only the holder before it, so the last one, search, stays open.
 */
import { expect, test } from 'vitest';
import { claimMic } from './oneMic';

test('whoever opens the microphone closes the one before, once', () => {
  const closed: string[] = [];
  for (const name of ['clip', 'dictation', 'search']) claimMic(() => closed.push(name));
  expect(closed).toEqual(['clip', 'dictation']);
});
