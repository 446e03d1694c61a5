import { refusalText } from '~/core/net/apiError';
import { jsonPost } from '~/core/net/jsonPost';
import { type Answer, readAnswer } from '~/core/net/request';
import { translate } from '~/i18n/runtime';
import { isSafeBase, normalizeBase, parseUrl } from './serverBase';

/** A pairing call that failed, with a message fit to show. Status 0 means that no answer came. */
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

  /** The server's own word for the reason, empty when it gave none. */
  get code(): string {
    return typeof this.payload.code === 'string' ? this.payload.code : '';
  }
}

interface UnpairedAnswer {
  ok: boolean;
  status: number;
  body: Answer;
  /** What to tell the user where the answer is no success. */
  why: string;
}

/** What to throw for an answer that does not do. */
export const pairRefusal = ({ why, status, body }: UnpairedAnswer) => new PairError(why, status, body);

function couldNotReach(base: string): PairError {
  const host = parseUrl(base)?.hostname ?? '';
  const isShort = host !== '' && host !== 'localhost' && !/[.:]/.test(host);
  return new PairError(
    translate(isShort ? 'settings.couldNotReachShortHost' : 'settings.couldNotReach', { server: base }),
  );
}

/**
 * Asks a server that this device has no credential for yet: a POST with a body, else a GET. Answers any status; throws
 * a `PairError` when no answer came, or when secrets would travel in the open.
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
  const response = await fetch(base + path, { ...(body && jsonPost(body)), signal }).catch(() => {
    throw couldNotReach(base);
  });
  const answer = await readAnswer(response);
  return { ok: response.ok, status: response.status, body: answer, why: refusalText(response, answer) };
}
