import { ApiError } from '~/core/net/apiError';
import type { MissingServer } from '~/core/search/searchAnswer';
import type { Translate } from '~/i18n/runtime';

/** A server that has answered isn't offline, whatever its answer was. */
export function whyMissing(t: Translate, { name, error }: MissingServer): string {
  const hasAnswered = error instanceof ApiError && error.away === undefined;
  return hasAnswered ? `${name} · ${error.message}` : t('threads.serverOffline', { server: name });
}
