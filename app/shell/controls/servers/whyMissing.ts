import { ApiError } from '~/core/model/apiError';
import type { MissingServer } from '~/core/sessions/reads/serverParts';
import type { Translate } from '~/i18n/runtime';

/** A server that has answered isn't offline, whatever its answer was. */
export const hasAnswered = (error?: Error): boolean => error instanceof ApiError && error.away === undefined;

/** Why a server's part is missing from a list. */
export function whyMissing(t: Translate, { name, error, isAwaited }: MissingServer): string {
  if (hasAnswered(error)) return `${name} · ${error?.message}`;
  return isAwaited ? `${name} · ${t('common.loading')}` : t('threads.serverOffline', { server: name });
}
