import { ApiError } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';

/** Rejects when the phone takes too long. Unlike a request, a call to the companion never ends by itself. */
export async function withTimeLimit<T>(call: Promise<T>, ms: number): Promise<T> {
  const answered = new AbortController();
  const expire = async () => {
    await sleep(ms, answered.signal);
    throw new ApiError(translate('settings.slowToAnswer', { server: translate('messages.onThisPhone') }), 0);
  };
  try {
    return await Promise.race([call, expire()]);
  } finally {
    answered.abort();
  }
}
