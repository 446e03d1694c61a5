import { createContext, use, useRef } from 'react';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { speechMoment } from '~/speech/player/stepTargets';
import { useSpeech } from '~/speech/store/useSpeech';

/** What else the keys inside are about, such as the song that plays. */
export const PlayedContext = createContext('');

/** If the server doesn't end a reply after all, it can be asked again. */
const leavesWithinMs = 3_000;

let left = '';
let timer: ReturnType<typeof setTimeout> | undefined;

/** Whether this is the first press that ends a reply. The second one of a double tap would end the next. */
function leaves(heard: string): boolean {
  if (left === heard) return false;
  left = heard;
  clearTimeout(timer);
  timer = setTimeout(() => {
    left = '';
  }, leavesWithinMs);
  return true;
}

/**
 * A press on a player's key means the reply or the song that one heard as the finger went down. When that has ended
 * meanwhile, and for a moment after the next has begun, it does nothing. Spread `onPointerDownCapture`, and pass `run` what
 * the press does; `ends` if that ends what is heard.
 */
export function usePlayerPress() {
  const heard = `${useSpeech(speechMoment)} ${use(PlayedContext)}`;
  const { isEarly } = useTapGuard(heard);
  const pressed = useRef<string>(undefined);
  return {
    onPointerDownCapture() {
      pressed.current = heard;
    },
    run(action: () => unknown, ends = false): void {
      const meant = pressed.current ?? heard;
      pressed.current = undefined;
      if (meant === heard && !isEarly() && (!ends || leaves(heard))) action();
    },
  };
}
