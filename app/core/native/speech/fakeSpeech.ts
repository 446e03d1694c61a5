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

/**
 * A speech recogniser played by a test. The page fills its places with what wants to hear of an event, and the test
 * calls them.
 */
export interface FakeSpeech extends Places {
  quiet(options: QuietListenOptions): Promise<QuietListenResult>;
  cancel?(): void;
  /** Holds the next "ready" back until the test calls it. Otherwise it comes after `readyDelay` milliseconds. */
  holdReady?: boolean;
  readyDelay?: number;
  /** What the page has last set. */
  controls?: HandsFreeControls;
}

/** Fills a place of the test's recogniser, and answers how to empty it; nothing without such a recogniser. */
export function fillPlace<Place extends keyof Places>(place: Place, listener: Places[Place]): (() => void) | undefined {
  const fake: Places | undefined = pageHook('__fakeSpeech');
  if (!fake) return undefined;
  fake[place] = listener;
  return () => {
    if (fake[place] === listener) fake[place] = undefined;
  };
}

/** Plays "ready" as the test wants it; nothing without its recogniser. */
export function playReady(listener: () => void): (() => void) | undefined {
  const fake = pageHook('__fakeSpeech');
  if (!fake) return undefined;
  if (!fake.holdReady) {
    const timer = setTimeout(listener, fake.readyDelay ?? 0);
    return () => clearTimeout(timer);
  }
  fake.holdReady = false;
  const empty = fillPlace('ready', () => {
    empty?.();
    listener();
  });
  return empty;
}
