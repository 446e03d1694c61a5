import type { Translate } from '~/i18n/runtime';
import type { HandsFreeState } from './state';

function listeningText({ notice, micListening, asking, chipsUp }: HandsFreeState, t: Translate): string {
  if (notice === 'cancelled' || notice === 'unclear' || notice === 'sayAgain' || notice === 'echo') {
    return t(`composer.handsFree.${notice}`);
  }
  if (!micListening) return t('composer.handsFree.opening');
  if (asking) return t('composer.handsFree.answerByVoice');
  return chipsUp ? t('composer.handsFree.chipsByVoice') : '';
}

/** What the loop has to tell the user now, or how it ended; empty when there is nothing. */
export function handsFreeText(state: HandsFreeState, t: Translate): string {
  const { on, phase, notice, error, heard, gist, tidy, picking } = state;
  if (!on && notice) return t(`composer.handsFree.${notice}`);
  if (!on) return error ? t('composer.handsFreeCouldNot') : '';
  switch (phase) {
    case 'listening':
      return listeningText(state, t);
    case 'checking':
      return t('composer.handsFree.checking', { words: heard });
    case 'confirming':
      return tidy ? t('composer.tidy.sendThis', { tidy }) : t('composer.handsFree.didYouMean', { gist });
    case 'countdown':
      if (notice === 'echo') return t('composer.handsFree.echo');
      return picking && t('composer.handsFree.picking', { choice: picking });
    case 'idle':
      return notice === 'quiet' ? t('composer.handsFree.quiet') : '';
    default:
      return '';
  }
}
