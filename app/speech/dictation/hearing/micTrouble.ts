import { afterVisible } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';

const hearingsBeforeHint = 2;
const shownMs = 9_000;
const quietBetweenHintsMs = 600_000;

/** How a round of listening ended: with words, with speech that gave none, in silence, or with a server's failure. */
export type HearingResult = 'words' | 'heardNoWords' | 'nothing' | 'notWritten';

type MicHint = 'composer.micHint' | 'composer.dictateFailed';

/** Notices speech that is lost: no words are found in it again and again, or the server could not write it down. */
export function createMicTrouble(clock: Clock) {
  const showing = createStore<MicHint | null>(null);
  let cancelTimer: (() => void) | undefined;
  let withoutWords = 0;
  let shownAt = Number.NEGATIVE_INFINITY;

  function show(hint: MicHint): void {
    cancelTimer?.();
    showing.set(hint);
    cancelTimer = afterVisible(shownMs, () => showing.set(null));
  }

  function note(result: HearingResult): void {
    if (result === 'notWritten') show('composer.dictateFailed');
    if (result === 'nothing' || result === 'notWritten') return;
    withoutWords = result === 'words' ? 0 : withoutWords + 1;
    if (result === 'words') showing.set(null);
    if (withoutWords < hearingsBeforeHint || clock.now() - shownAt < quietBetweenHintsMs) return;
    withoutWords = 0;
    shownAt = clock.now();
    show('composer.micHint');
  }
  return { showing, note };
}

const micTrouble = createMicTrouble(systemClock);

/** Counts a round of listening that the user did not cancel. */
export const noteHearingResult = micTrouble.note;

/** The text key of what to tell the user about lost speech now, if anything. */
export const useMicTroubleHint = () => useStore(micTrouble.showing);
