import { ApiError } from '~/core/net/apiError';
import type { MissingServer } from '~/core/search/searchAnswer';
import type { Translate } from '~/i18n/runtime';

/** A server that has answered isn't offline, whatever its answer was. */
export const hasAnswered = (error?: Error): boolean => error instanceof ApiError && error.away === undefined;

/** Why a server's part is missing from a list. */
export function whyMissing(t: Translate, { name, error }: MissingServer): string {
  return hasAnswered(error) ? `${name} · ${error?.message}` : t('threads.serverOffline', { server: name });
}
