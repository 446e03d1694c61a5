import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { buffer } from 'node:stream/consumers';
import type { Json } from './answers';

/** A request as the server records it for tests. */
export interface SeenRequest {
  method: string;
  /** Percent-decoded. */
  path: string;
  query: string;
  /** Names in lower case. */
  headers: IncomingHttpHeaders;
  bearer: string;
  /** Empty when the body is not a JSON object. */
  body: Json;
  /** The body as it was sent, for uploads. */
  raw: Buffer;
}

function parseBody(raw: Buffer): Json {
  try {
    const parsed = JSON.parse(raw.toString());
    return parsed && typeof parsed === 'object' ? parsed : {};
  } catch {
    return {};
  }
}

/** Rejects when the client aborts before its body is complete. */
export async function readRequest(request: IncomingMessage): Promise<SeenRequest> {
  const { method = 'GET', headers } = request;
  const url = new URL(request.url ?? '/', 'http://stand-in');
  const raw = await buffer(request);
  return {
    method,
    path: decodeURIComponent(url.pathname),
    query: url.search.slice(1),
    headers,
    bearer: (headers.authorization ?? '').replace('Bearer ', ''),
    body: parseBody(raw),
    raw,
  };
}
