import { afterVisible } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';

const hearingsBeforeHint = 2;
const shownMs = 9_000;
const quietBetweenHintsMs = 600_000;

/**
 * How a round of listening ended: with words, with speech that gave none, in silence, with a server's failure, or before
 * it began, because the app may not use the microphone. "permission": with a yes or no to one, which the voice can't give.
 */
export type HearingResult = 'words' | 'heardNoWords' | 'nothing' | 'notWritten' | 'refused' | 'permission';

type MicHint = 'composer.micHint' | 'composer.dictateFailed' | 'composer.micRefused' | 'composer.handsFree.permission';

/** Notices why the user isn't heard: words that are lost once, or again and again, or a microphone that is blocked. */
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
    if (result === 'refused') show('composer.micRefused');
    if (result === 'permission') show('composer.handsFree.permission');
    if (result !== 'words' && result !== 'heardNoWords') return;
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

/** The text key of what keeps the user from being heard, if anything. */
export const useMicTroubleHint = () => useStore(micTrouble.showing);
