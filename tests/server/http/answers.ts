import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from 'node:http';
import { Subscription } from './Feed';

export type Json = Record<string, unknown>;

/** Throw it in a route to answer `{ ok: false, error, ...fields }` with this status. */
export class HttpError {
  constructor(
    readonly status: number,
    readonly error: string,
    readonly fields: Json = {},
  ) {}
}

/** An answer that is not JSON: a picture, a sound, a video, a file. */
export class Bytes {
  readonly data: Buffer;

  constructor(
    data: Uint8Array | string,
    readonly contentType: string,
    readonly headers: OutgoingHttpHeaders = {},
  ) {
    this.data = Buffer.from(data);
  }
}

/** A plain object is sent as JSON, with `ok: true` added. */
export type Answer = object | Bytes | Subscription | HttpError;

const commonHeaders = {
  // A browser silently repeats a request when a reused connection breaks, and tests count requests.
  Connection: 'close',
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'authorization, *',
  'Access-Control-Allow-Methods': '*',
  'Access-Control-Expose-Headers': '*',
};

export const sendPreflight = (response: ServerResponse) => void response.writeHead(204, commonHeaders).end();

function sendJson(response: ServerResponse, status: number, json: object): void {
  // Node would name the real time, also where a test has set another.
  const headers = { ...commonHeaders, Date: new Date().toUTCString(), 'Content-Type': 'application/json' };
  response.writeHead(status, headers).end(JSON.stringify(json));
}

/** The answer as it is now. What a route returns may be a part of its state, which goes on changing. */
export const snapshot = (answer: Answer): Answer =>
  answer instanceof Subscription || answer instanceof Bytes || answer instanceof HttpError
    ? answer
    : JSON.parse(JSON.stringify(answer));

/** The first half of a successful answer, after which the connection breaks. Refusals and streams stay whole. */
export function cutOff(answer: Answer): Answer {
  if (answer instanceof Subscription || answer instanceof HttpError) return answer;
  const { data, contentType, headers } =
    answer instanceof Bytes ? answer : new Bytes(JSON.stringify({ ok: true, ...answer }), 'application/json');
  return new Bytes(data.subarray(0, data.length / 2), contentType, { ...headers, 'Content-Length': data.length });
}

/** Supports ranges, because a browser cannot seek in audio or video without them. */
function sendBytes(request: IncomingMessage, response: ServerResponse, { data, contentType, headers }: Bytes): void {
  const [, from, to] = request.headers.range?.match(/^bytes=(\d+)-(\d*)$/) ?? [];
  const start = Number(from ?? 0);
  const part = data.subarray(start, to ? Number(to) + 1 : undefined);
  if (from && part.length === 0) return void response.writeHead(416, commonHeaders).end();
  response.writeHead(from ? 206 : 200, {
    ...commonHeaders,
    'Content-Type': contentType,
    'Content-Length': part.length,
    'Accept-Ranges': 'bytes',
    ...(from && { 'Content-Range': `bytes ${start}-${start + part.length - 1}/${data.length}` }),
    ...headers,
  });
  response.end(part);
}

export function sendAnswer(
  request: IncomingMessage,
  response: ServerResponse,
  answer: Answer,
  writeEvent: (data: unknown, event: string) => unknown,
): void {
  if (answer instanceof Subscription) answer.feed.open(response, commonHeaders, answer.firstEvents, writeEvent);
  else if (answer instanceof Bytes) sendBytes(request, response, answer);
  else if (answer instanceof HttpError) {
    sendJson(response, answer.status, { ok: false, error: answer.error, ...answer.fields });
  } else sendJson(response, 200, { ok: true, ...answer });
}
