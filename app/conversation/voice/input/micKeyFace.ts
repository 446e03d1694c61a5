/*
 * Turns the state of dictation, the borrowed phone microphone or hands-free into the label, title
 * and flags that the mic key shows, with nothing kept between calls.
 */
import type { TextKey } from '~/i18n/runtime';
import type { PhoneMicState } from '~/speech/dictation/mic/phoneMic';
import { awaitsReply, type HandsFreeState } from '~/speech/handsFree/state';

/** How the mic key looks and what it is called. */
export interface MicKeyFace {
  label: TextKey;
  title: TextKey;
  description?: TextKey;
  listening: boolean;
  handsFree?: boolean;
  pressed: boolean;
  waits?: boolean;
}

/**
 * `pressed` stays false even while listening; only `listening` tells the two apart.
 */
export const dictationFace = (listening: boolean): MicKeyFace => ({
  label: 'composer.dictate',
  title: 'composer.dictateHold',
  listening,
  pressed: false,
});

export const phoneMicFace = ({ open, asking }: Pick<PhoneMicState, 'open' | 'asking'>): MicKeyFace => ({
  label: 'composer.phoneMic.key',
  title: 'composer.phoneMic.key',
  listening: open,
  pressed: open,
  waits: asking,
});

/**
 * The order decides: an open microphone wins over the phase, and a phase that awaits a reply wins
 * over `held`.
 */
function describe({ phase, micListening, held }: HandsFreeState): TextKey {
  if (micListening) return 'composer.handsFree.listening';
  if (awaitsReply(phase)) return 'composer.handsFree.waiting';
  return phase === 'idle' || held ? 'composer.handsFree.idle' : 'composer.handsFree.opening';
}

export function handsFreeFace(state: HandsFreeState): MicKeyFace {
  // Goes by the phase alone, unlike the description, which looks at the microphone first.
  const label = awaitsReply(state.phase) ? 'composer.handsFreeInterrupt' : 'composer.handsFreeStop';
  const listening = state.micListening;
  return { label, title: label, description: describe(state), listening, handsFree: true, pressed: true };
}
