import { ApiError } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';

/**
 * Sends what the user answers to a request. If the response gets lost, but the server still responds, `stillAsks` tells
 * whether it has taken the answer. One that is away may restart and forget the request, so then nobody knows.
 */
export async function sendAnswer<T>(send: () => Promise<T>, stillAsks: () => Promise<boolean>): Promise<T | undefined> {
  try {
    return await send();
  } catch (error) {
    if (!(error instanceof ApiError) || error.away === undefined) throw error;
    const asks = await stillAsks().catch(() => undefined);
    if (asks) throw error;
    if (asks === undefined) throw new ApiError(translate('thread.maybeSent'), 0, {}, error, error.away);
    return undefined;
  }
}
