import { vi } from 'vitest';
import type { Microphone } from './microphone';

const roomNoise = 0.002;

/** The level of speech after so many ms: syllables of 150 ms, with short gaps between them. */
export const speechLevel = (ms: number) => 0.14 * Math.max(0, Math.sin((Math.PI * ((ms % 250) - 50)) / 200));

/** A microphone for tests with fake timers. */
export function testMicrophone() {
  const mic = {
    isOpen: false,
    /** The noise around the user. */
    loudness: roomNoise,
    speaksSince: undefined as number | undefined,
    /** The system takes it away, as for a phone call. */
    takeAway() {},
    open: async (onGone = () => {}): Promise<Microphone> => {
      mic.isOpen = true;
      mic.takeAway = onGone;
      return {
        level: () => mic.loudness + (mic.speaksSince === undefined ? 0 : speechLevel(Date.now() - mic.speaksSince)),
        // Like a real recorder, it delivers its audio a moment after it was stopped.
        record: () => () => new Promise((resolve) => setTimeout(resolve, 10, new Blob(['audio']))),
        close: () => {
          mic.isOpen = false;
        },
      };
    },
    async speak(ms: number) {
      mic.speaksSince = Date.now();
      await vi.advanceTimersByTimeAsync(ms);
      mic.speaksSince = undefined;
    },
  };
  return mic;
}
