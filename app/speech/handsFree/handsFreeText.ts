/*
 * Turns the loop's state into the one translated line that tells the user what is going on. A loop
 * that is off is settled first, by its notice and then by its error, so the phase counts only
 * while it is on. From there the phase decides whether a notice, a prompt or nothing is shown.
 */
import { isRefused } from '~/core/native/speech/listen';
import type { TextKey, Translate } from '~/i18n/runtime';
import type { HandsFreeNotice, HandsFreeState } from './state';

const otherTexts: Partial<Record<HandsFreeNotice, TextKey>> = {
  notSent: 'thread.notSent',
  notWritten: 'composer.dictateFailed',
};

const noticeText = (notice: HandsFreeNotice, t: Translate) =>
  t(otherTexts[notice] ?? (`composer.handsFree.${notice}` as TextKey));

function listeningText({ notice, micListening, asking, chipsUp }: HandsFreeState, t: Translate): string {
  // A quiet notice is passed over here, so the opening text or a voice hint still shows; the idle
  // phase has its own text for it.
  if (notice && notice !== 'quiet') return noticeText(notice, t);
  if (!micListening) return t('composer.handsFree.opening');
  if (asking) return t('composer.handsFree.answerByVoice');
  return chipsUp ? t('composer.handsFree.chipsByVoice') : '';
}

/** What the loop has to tell the user now, or how it ended; empty when there is nothing. */
export function handsFreeText(state: HandsFreeState, t: Translate): string {
  const { on, phase, notice, error, heard, gist, tidy, picking, held } = state;
  if (!on && notice) return noticeText(notice, t);
  if (!on && isRefused(error)) return t('composer.micRefused');
  if (!on) return error ? t('composer.handsFreeCouldNot') : '';
  switch (phase) {
    case 'listening':
      return listeningText(state, t);
    case 'checking':
      return t('composer.handsFree.checking', { words: heard });
    case 'confirming':
      if (notice === 'notWritten') return noticeText(notice, t);
      return tidy ? t('composer.tidy.sendThis', { tidy }) : t('composer.handsFree.didYouMean', { gist });
    case 'countdown':
      if (notice) return noticeText(notice, t);
      if (held) return t('composer.handsFree.idle');
      // With nothing picked, picking is '' and that empty string is the result.
      return picking && t('composer.handsFree.picking', { choice: picking });
    case 'idle':
      return notice === 'quiet' ? t('composer.handsFree.quiet') : '';
    default:
      return '';
  }
}
