import * as v from 'valibot';
import { type Answer, apiRequest, type RequestOptions } from '~/core/net/request';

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
