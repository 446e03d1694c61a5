import { createContext, use, useLayoutEffect, useRef } from 'react';
import { speechState } from '~/core/speech/speechState';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { speechMoment } from '~/speech/player/stepTargets';
import { speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';

/** What else the keys inside are about, such as the song that plays. */
export const PlayedContext = createContext('');

/** Another bar takes the place of one that has gone within this time. */
const replacedWithinMs = 500;
let lastGoneAt = Number.NEGATIVE_INFINITY;

/** Whether nothing stood where these keys have appeared. */
const isFirst = () => Date.now() - lastGoneAt > replacedWithinMs;

/**
 * A press on a player's key means the reply or the song that one heard as the finger went down. When that has ended
 * meanwhile, and for a moment after the next has begun, it does nothing. Spread `onPointerDownCapture`, and pass `run` what
 * the press does.
 */
export function usePlayerPress() {
  const played = use(PlayedContext);
  const moment = useSpeech(speechMoment);
  const isLive = useSpeech(({ now }) => now?.live === true);
  const heard = `${moment} ${played}`;
  useLayoutEffect(
    () => () => {
      lastGoneAt = Date.now();
    },
    [],
  );
  // The page hears late of a reply that follows another. What counts is since when it has been read.
  const { isEarly } = useTapGuard(`${isLive ? 'live' : moment} ${played}`, isFirst);
  const pressed = useRef<{ meant: string; at: number }>(undefined);
  /** What a press that begins now is about: nothing, if it was aimed at what has just gone. */
  const aim = () => (isEarly() || speech.hasJustBegun() ? '' : heard);
  return {
    onPointerDownCapture() {
      pressed.current = { meant: aim(), at: Date.now() };
    },
    run(action: () => unknown): void {
      const { meant, at } = pressed.current ?? { meant: aim(), at: Date.now() };
      pressed.current = undefined;
      // What has ended may still be on screen, and what was heard already may have come there only now.
      const now = `${speechMoment(speechState.get())} ${played}`;
      const isHeard = meant === now || (meant !== '' && speech.wasHeard(at));
      if (isHeard) speech.leaving.runPress(at, action);
    },
  };
}
