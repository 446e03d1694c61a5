import { ApiError, errorText } from '~/core/net/apiError';
import { type TextKey, translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const extensions = { 'image/jpeg': 'jpg', 'image/webp': 'webp' };

/** The file name of an edited picture: "beach.jpg" becomes "beach-edited.png", and stays so after further edits. */
export function editedName(name: string, type: string): string {
  const base = name.replace(/\.[^./]*$/, '').replace(/-edited$/, '') || 'photo';
  return `${base}-edited.${own(extensions, type) ?? 'png'}`;
}

const failureTexts: Record<string, TextKey> = {
  refused: 'photoEdit.refused',
  busy: 'photoEdit.busy',
  limit: 'photoEdit.limit',
  too_big: 'photoEdit.tooBig',
  no_model: 'photoEdit.noModel',
};

/** The message for a failed edit, by the reason that the server gave. */
export function editFailureText(error: unknown): string {
  const reason = error instanceof ApiError ? String(error.payload.why) : '';
  return translate(own(failureTexts, reason) ?? 'photoEdit.failed', { why: errorText(error) });
}
