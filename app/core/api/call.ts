import * as v from 'valibot';
import { type Answer, apiRequest, type RequestOptions } from '~/core/net/request';
import { addressPart } from '~/lib/text';

type Schema<T> = v.GenericSchema<unknown, T>;
/** How to send a request; a signal alone is short for its options. A page names its own server as `at`. */
export type CallOptions = RequestOptions | AbortSignal;

const call = <T>(method: string, path: string, body: unknown, answer: Schema<T>, options: CallOptions = {}) =>
  apiRequest(method, path, body, { ...(options instanceof AbortSignal ? { signal: options } : options), answer });

/** Options for a change that a server answers at once: the user must not wait long for an answer that was lost. */
export const quickChange = (options?: RequestOptions): RequestOptions => ({ limitMs: 30_000, ...options });

/** A schema that passes any JSON object through unchanged. */
export const rawAnswer: Schema<Answer> = v.looseObject({});

/** Sends a GET request and parses the response with a schema. */
export const get = <T>(path: string, answer: Schema<T>, options?: CallOptions) =>
  call('GET', path, undefined, answer, options);

/** Sends a POST request. Most responses are only an acknowledgement, so the schema is optional. */
export function post(path: string, body: object): Promise<Answer>;
export function post<T>(path: string, body: object, answer: Schema<T>, options?: CallOptions): Promise<T>;
export function post(
  path: string,
  body: object,
  answer: Schema<unknown> = rawAnswer,
  options?: CallOptions,
): Promise<unknown> {
  return call('POST', path, body, answer, options);
}

/** Request options for the server whose data a screen shows. Without a server, the request is routed as usual. */
export const toServer = (server?: string | null): { at?: string } => (server ? { at: server } : {});

type Value = string | number | false | null | undefined;

/** A server path with its query. Keys without a value are left out; a list gives its key once for each entry. */
export function withQuery(path: string, values: Record<string, Value | readonly string[]>): string {
  const pairs = Object.entries(values).flatMap(([key, value]) => {
    const given = [value].flat().filter((one) => one !== undefined && one !== null && one !== false);
    return given.map((one) => `${key}=${addressPart(String(one))}`);
  });
  return pairs.length ? `${path}?${pairs.join('&')}` : path;
}

/** A page's query without the server that it names, whose address is no other server's business. */
export function withoutServer(query: string): string {
  const kept = query
    .replace(/^\?/, '')
    .split('&')
    .filter((pair) => pair && !new URLSearchParams(pair).has('server'));
  return kept.length ? `?${kept.join('&')}` : '';
}

/** Drops empty values; here an empty string and 0 count as empty. */
export const filled = <T>(values: Record<string, T>) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value));

/** Builds a path with URL-encoded segments: encoded`/contacts/${id}/notes`. */
export const encoded = (path: TemplateStringsArray, ...parts: (string | number)[]): string =>
  String.raw({ raw: path }, ...parts.map((part) => addressPart(String(part))));
