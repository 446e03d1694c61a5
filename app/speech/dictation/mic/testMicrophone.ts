import { vi } from 'vitest';
import type { Microphone } from './microphone';

const roomNoise = 0.002;

/** A microphone for tests with fake timers. */
export function testMicrophone() {
  const mic = {
    isOpen: false,
    loudness: roomNoise,
    open: async (): Promise<Microphone> => {
      mic.isOpen = true;
      return {
        level: () => mic.loudness,
        // Like a real recorder, it delivers its audio a moment after it was stopped.
        record: () => () => new Promise((resolve) => setTimeout(resolve, 10, new Blob(['audio']))),
        close: () => {
          mic.isOpen = false;
        },
      };
    },
    async speak(ms: number) {
      mic.loudness = 0.1;
      await vi.advanceTimersByTimeAsync(ms);
      mic.loudness = roomNoise;
    },
  };
  return mic;
}
