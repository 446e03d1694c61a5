import { ApiError, errorText } from '~/core/model/apiError';
import type { Translate } from '~/i18n/runtime';

/** The artist behind a channel's name, without the endings that video sites and labels add. */
export const catalogName = (channel: string) =>
  channel
    .trim()
    .replace(/[-–—]\s*topic$/i, '')
    .trimEnd()
    .replace(/VEVO$/, '')
    .trim();

/** "1994–2009", or "2014–" for an artist who is still active. */
export const activeYears = (begin: string, end: string) => (begin ? `${begin.slice(0, 4)}–${end.slice(0, 4)}` : '');

/** Why a song did not start. A server that holds music back for now gives its reason. */
export function playFailureText(t: Translate, failure: unknown): string {
  const isHeld = failure instanceof ApiError && failure.status === 409 && failure.payload?.held;
  const error = errorText(failure);
  return isHeld ? t('media.channelHeld', { why: error.replace(/^held:\s*/i, '') }) : t('media.failed', { error });
}
