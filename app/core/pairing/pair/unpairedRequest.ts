import { refusalText } from '~/core/model/apiError';
import { type Answer, readAnswer } from '~/core/net/request';
import { jsonPost, timedFetch } from '~/core/net/timedFetch';
import { isBlockedBase, isSafeBase, normalizeBase, parseUrl } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';

/** A failed pairing call, with a user-facing message. Status 0 means there was no response. */
export class PairError extends Error {
  override readonly name = 'PairError';

  constructor(
    message: string,
    readonly status = 0,
    /** The server's answer, empty when there was none. */
    readonly payload: Answer = {},
  ) {
    super(message);
  }

  /** The server's error code, or empty. */
  get code(): string {
    return typeof this.payload.code === 'string' ? this.payload.code : '';
  }
}

interface UnpairedAnswer {
  ok: boolean;
  status: number;
  body: Answer;
  /** The user-facing message for an unsuccessful response. */
  why: string;
}

/** The error for an unusable response. */
export const pairRefusal = ({ why, status, body }: UnpairedAnswer) => new PairError(why, status, body);

const couldNotReach = (base: string) =>
  new PairError(translate(isBlockedBase(base) ? 'pairing.blockedHttp' : 'settings.couldNotReach', { server: base }));

/**
 * Sends a request without a credential: POST with a body, otherwise GET. Resolves for any status; throws `PairError` if
 * there is no response or if secrets would be sent unencrypted.
 */
export async function unpairedRequest(
  server: string,
  path: string,
  body?: object,
  signal?: AbortSignal,
): Promise<UnpairedAnswer> {
  const base = normalizeBase(server);
  if (!base) throw new PairError(translate('pairing.needServerOrLink'));
  if (parseUrl(base) && !isSafeBase(base)) throw new PairError(translate('pairing.plainHttp', { server: base }));
  // To complete a sign-in, the server asks the identity provider first.
  const limitMs = body && path === '/enrol' ? 120_000 : 15_000;
  const response = await timedFetch(base + path, { ...(body && jsonPost(body)), limitMs, signal }).catch(() => {
    throw couldNotReach(base);
  });
  const answer = await readAnswer(response);
  return { ok: response.ok, status: response.status, body: answer, why: refusalText(response, answer) };
}
