import { isRefused } from '~/core/native/speech/listen';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';
import { type Clock, systemClock } from '~/lib/time';

const hearingsBeforeHint = 2;
const shownMs = 9_000;
const quietBetweenHintsMs = 600_000;

/** What is said at once about a round of listening. "permission": the user said yes or no to one, which needs a tap. */
const hints = {
  notWritten: 'composer.dictateFailed',
  noMic: 'composer.micFailed',
  refused: 'composer.micRefused',
  permission: 'composer.handsFree.permission',
} as const;

/** How a round of listening ended: with words, with speech that gave none, in silence, or with something to say. */
export type HearingResult = 'words' | 'heardNoWords' | 'nothing' | keyof typeof hints;

type MicHint = 'composer.micHint' | (typeof hints)[keyof typeof hints];

const noMicErrors = ['no-mic', 'audio-capture', 'error_3'];
/** Nothing was heard, or another listen took over. */
const harmless = ['cancelled', 'replaced', 'no-speech', 'error_6', 'error_7'];

/** What a listener's error means to the user, if anything. */
export function micFailure(error: string | undefined): 'notWritten' | 'noMic' | 'refused' | undefined {
  if (!error || harmless.includes(error)) return undefined;
  if (isRefused(error)) return 'refused';
  return noMicErrors.includes(error) ? 'noMic' : 'notWritten';
}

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
    if (result in hints) show(hints[result as keyof typeof hints]);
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
