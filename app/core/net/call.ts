import * as v from 'valibot';
import { type Answer, apiRequest, type RequestOptions } from '~/core/net/request';
import { addressPart } from '~/lib/text';

type Schema<T> = v.GenericSchema<unknown, T>;
/** How to read something; a signal alone is short for its options. A page names its own `server`. */
export type CallOptions = RequestOptions | AbortSignal;

/** Options for what is kept by server, such as a list with the changes that were made here. */
export type ServerOptions = RequestOptions & { server: string };

/** Options that say where a change goes: to a server, to that of a thread, or to that of a service. */
export type ChangeOptions = RequestOptions &
  ({ server: string } | { session: string } | { service: NonNullable<RequestOptions['service']> });

interface ThreadBody {
  session: string;
}

/** Browsers let all requests that outlive their page have 64 KB together, and refuse more even while it is open. */
const mostBytes = 2_000;
const mostMessageBytes = 30_000;
/** What the user has written. */
const messagePaths = ['/reply', '/ask', '/session/edit', '/session/branch'];

/**
 * What the user does just before they leave still goes out, although the page may end at once. Not so a question that is
 * given up when its answer takes long: it would keep its connection until then, and a browser has only six for a server.
 */
const outlivesPage = (method: string, path: string, body: unknown, { signal }: RequestOptions) =>
  method === 'POST' &&
  !signal &&
  new TextEncoder().encode(JSON.stringify(body)).length < (messagePaths.includes(path) ? mostMessageBytes : mostBytes);

function call<T>(method: string, path: string, body: unknown, answer: Schema<T>, given: CallOptions = {}) {
  const options = given instanceof AbortSignal ? { signal: given } : given;
  const keepalive = outlivesPage(method, path, body, options) || undefined;
  return apiRequest(method, path, body, { keepalive, ...options, answer });
}

/** For a read or a change that a server answers only once it has worked, or has asked somebody else. */
export const slow = { limitMs: 120_000 } as const;

/** For a change of what a service has: it goes to the server from which that is shown. */
export const whereShown = { service: 'shown' } as const;

/** For something new: it goes to the server that was chosen for the service. */
export const whereChosen = { service: 'chosen' } as const;

/** A schema that passes any JSON object through unchanged. */
export const rawAnswer: Schema<Answer> = v.looseObject({});

/**
 * Sends a GET request and parses the response with a schema. Others build the servers, so a schema takes what they may do
 * differently: an id is text or a number and goes back as it came, and inner fields fall back one by one. What is late, cut
 * off or not JSON is an `ApiError` of status 0, never an empty success.
 */
export const get = <T>(path: string, answer: Schema<T>, options?: CallOptions) =>
  call('GET', path, undefined, answer, options);

/**
 * Sends a change. It goes to the thread that its body names, or else where its options say. Most responses are only an
 * acknowledgement, which arrives as `{}`: the schema is optional, or falls back to what was asked.
 */
export function post<B extends ThreadBody>(path: string, body: B): Promise<Answer>;
export function post<T, B extends ThreadBody = ThreadBody>(
  path: string,
  body: B,
  answer: Schema<T>,
  options?: RequestOptions,
): Promise<T>;
export function post<T>(path: string, body: object, answer: Schema<T>, options: ChangeOptions): Promise<T>;
export function post(
  path: string,
  body: object,
  answer: Schema<unknown> = rawAnswer,
  options?: RequestOptions,
): Promise<unknown> {
  return call('POST', path, body, answer, options);
}

/** Sends a change that only sets a value. If its answer gets lost while the server moves, it is sent again. */
export const save: typeof post = (path: string, body: object, answer = rawAnswer, options?: RequestOptions) =>
  call('POST', path, body, answer, { repeatable: true, ...options });

/**
 * The record that a change answers with. A server that only acknowledges the change is asked for it; `isWhole` tells such
 * an answer from the record. As that may still tell what was there before, `withChange` makes the change in it.
 */
export async function recordAfter<T>(
  change: Promise<T>,
  isWhole: (answer: T) => unknown,
  read: () => Promise<T | undefined>,
  withChange = (record: T): T => record,
): Promise<T> {
  const answer = await change;
  return isWhole(answer) ? answer : withChange((await read()) ?? answer);
}

/** Request options for the server whose data a screen shows. Without a server, the request is routed as usual. */
export const toServer = (server?: string | null): { server?: string } => (server ? { server } : {});

type Value = string | number | false | null | undefined;

/** A server path with its query. Keys without a value are left out; a list gives its key once for each entry. */
export function withQuery(path: string, values: Record<string, Value | readonly string[]>): string {
  const pairs = Object.entries(values).flatMap(([key, value]) => {
    const given = [value].flat().filter((one) => one !== undefined && one !== null && one !== false);
    return given.map((one) => `${key}=${addressPart(String(one))}`);
  });
  return pairs.length ? `${path}?${pairs.join('&')}` : path;
}

/**
 * A page's query without the server that it names, whose address is no other server's business, and without a heading's title
 * and state, which may be long.
 */
export function withoutServer(query: string): string {
  const kept = query
    .replace(/^\?/, '')
    .split('&')
    .filter((pair) => pair && !/^(server|title|state)=/.test(String(new URLSearchParams(pair))));
  return kept.length ? `?${kept.join('&')}` : '';
}

/** Drops empty values; here an empty string and 0 count as empty. */
export const filled = <T>(values: Record<string, T>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value));

/** Builds a path with URL-encoded segments: encoded`/contacts/${id}/notes`. */
export const encoded = (path: TemplateStringsArray, ...parts: (string | number)[]): string =>
  String.raw({ raw: path }, ...parts.map((part) => addressPart(String(part))));
