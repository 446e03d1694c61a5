import { ApiError, statusOf } from '~/core/model/apiError';
import type { TextKey, Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const texts: Record<string, TextKey> = {
  email: 'peopleAccess.err.email',
  role: 'peopleAccess.err.role',
  services: 'peopleAccess.err.services',
};

/** Why a change of who may sign in has failed, in words for the user where the server only tells a code. */
export function accessError(t: Translate, error: unknown): unknown {
  if (statusOf(error) === 403) return new Error(t('peopleAccess.notAdmin'));
  const known = error instanceof ApiError && error.status === 400 && own(texts, String(error.payload.code));
  return known ? new Error(t(known)) : error;
}
