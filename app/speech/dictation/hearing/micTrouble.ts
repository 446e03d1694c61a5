import { createStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';

const hearingsBeforeHint = 2;
const shownMs = 9_000;
const quietBetweenHintsMs = 600_000;

/** How a round of listening ended: with words, with speech that gave none, or in silence. */
export type HearingResult = 'words' | 'heardNoWords' | 'nothing';

/** Notices when the microphone keeps picking up speech in which no words are found. */
export function createMicTrouble(clock: Clock) {
  const showing = createStore(false);
  let withoutWords = 0;
  let shownAt = Number.NEGATIVE_INFINITY;

  function note(result: HearingResult): void {
    if (result === 'nothing') return;
    withoutWords = result === 'words' ? 0 : withoutWords + 1;
    if (result === 'words') showing.set(false);
    if (withoutWords < hearingsBeforeHint || clock.now() - shownAt < quietBetweenHintsMs) return;
    withoutWords = 0;
    shownAt = clock.now();
    showing.set(true);
    clock.after(shownMs, () => showing.set(false));
  }
  return { showing, note };
}

const micTrouble = createMicTrouble(systemClock);

/** Counts a round of listening that the user did not cancel. */
export const noteHearingResult = micTrouble.note;

/** Whether to suggest another microphone now. */
export const useMicTroubleHint = () => useStore(micTrouble.showing);
