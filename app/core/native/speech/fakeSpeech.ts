import { pageHook } from '~/core/native/pageHooks';
import type { HandsFreeControls } from './handsFree';
import type { QuietListenOptions, QuietListenResult } from './listen';

interface Places {
  speech?: () => void;
  partial?: (text: string) => void;
  segment?: (text: string) => void;
  interrupt?: (session: string) => void;
  ready?: () => void;
}

/** A fake speech recogniser. The page installs its event handlers on it, and the test calls them. */
export interface FakeSpeech extends Places {
  quiet(options: QuietListenOptions): Promise<QuietListenResult>;
  cancel?(): void;
  /** Holds the next "ready" back until the test calls it. Otherwise it comes after `readyDelay` milliseconds. */
  holdReady?: boolean;
  readyDelay?: number;
  /** What the page has last set. */
  controls?: HandsFreeControls;
}

/** Installs a handler on the fake recogniser and returns a function that removes it; undefined without a fake. */
export function setFakeHandler<Place extends keyof Places>(
  place: Place,
  listener: Places[Place],
): (() => void) | undefined {
  const fake: Places | undefined = pageHook('__fakeSpeech');
  if (!fake) return undefined;
  fake[place] = listener;
  return () => {
    if (fake[place] === listener) fake[place] = undefined;
  };
}

/** Emits "ready" as the test configured it; undefined without a fake recogniser. */
export function playReady(listener: () => void): (() => void) | undefined {
  const fake = pageHook('__fakeSpeech');
  if (!fake) return undefined;
  if (!fake.holdReady) {
    const timer = setTimeout(listener, fake.readyDelay ?? 0);
    return () => clearTimeout(timer);
  }
  fake.holdReady = false;
  const empty = setFakeHandler('ready', () => {
    empty?.();
    listener();
  });
  return empty;
}
