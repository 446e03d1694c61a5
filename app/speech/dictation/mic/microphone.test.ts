/*
 * Feeds made-up levels to the speech detector and measures how long it has heard no speech. The
 * sounds of one call share a detector, so the levels of one sound still shape the floor against
 * which the next is judged.
 */
import { expect, test } from 'vitest';
import { SpeechDetector } from './microphone';
import { speechLevel } from './testMicrophone';

/**
 * The detector keeps 50 levels, which make 2.5 s only at this step.
 */
const tickMs = 50;
const quiet = 0.002;
/** −35 dB, with speech at −20 dB. */
const hood = 0.018;

interface Sound {
  ms: number;
  noise: number;
  speaks?: boolean;
}

/** For each sound, how long it went on after the last level that was taken for speech; its whole length when none was. */
function quietAfter(...sounds: Sound[]): number[] {
  const detector = new SpeechDetector();
  // Runs on across the sounds, so the swing of the noise does not start afresh with each, as the
  // speech does.
  let tick = 0;
  return sounds.map(({ ms, noise, speaks }) => {
    let quietMs = 0;
    for (let at = 0; at < ms; at += tickMs) {
      // It swings by 2 dB.
      const level = noise * (1 + 0.25 * Math.sin(2.4 * tick++)) + (speaks ? speechLevel(at) : 0);
      quietMs = detector.isSpeech(level) ? 0 : quietMs + tickMs;
    }
    return quietMs;
  });
}

test.each([
  { name: 'in quiet', noise: quiet },
  { name: 'beside a hood', noise: hood },
])('$name, speech ends with its last word, however long it was', ({ noise }) => {
  const silence = { ms: 2_000, noise };
  const sentence = (ms: number) => ({ ms, noise, speaks: true });
  // 60 s is far longer than the 2.5 s that the detector remembers, so its floor must come from the
  // gaps within the sentence.
  const [before, , between, , after] = quietAfter(silence, sentence(1_000), silence, sentence(60_000), silence);
  expect([before, between, after]).toEqual([2_000, 2_000, 2_000]);
});

test('a sentence has no pause long enough to end it', () => {
  const detector = new SpeechDetector();
  let [quietMs, longest] = [0, 0];
  for (let at = 0; at < 60_000; at += tickMs) {
    quietMs = detector.isSpeech(quiet + speechLevel(at)) ? 0 : quietMs + tickMs;
    longest = Math.max(longest, quietMs);
  }
  expect(longest).toBeLessThan(300);
});

test('a noise that begins in the middle of a sentence, or after it, is soon none', () => {
  const speech = { ms: 3_000, speaks: true };
  // The second sound lasts 60 levels, more than the 50 remembered, so no quiet level is left to
  // make the hood pass for speech.
  const [, , after] = quietAfter({ ...speech, noise: quiet }, { ...speech, noise: hood }, { ms: 1_000, noise: hood });
  expect(after).toBe(1_000);
  const [, alone] = quietAfter({ ...speech, noise: quiet }, { ms: 4_000, noise: hood });
  // The hood can pass for speech until the 50 remembered levels are all its own, which leaves at
  // least 1,500 of the 4,000 ms.
  expect(alone).toBeGreaterThan(1_000);
});

test('after a door has closed, speech is heard at once', () => {
  const bang = { ms: 200, noise: 0.5 };
  const [, , word] = quietAfter({ ms: 1_000, noise: quiet }, bang, { ms: 250, noise: quiet, speaks: true });
  // The floor is the lowest recent level, so a bang can't raise it while quiet levels are
  // remembered. Below 100 ms means that at most the last of the five levels was not taken for
  // speech.
  expect(word).toBeLessThan(100);
});
