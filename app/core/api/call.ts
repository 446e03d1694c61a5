import * as v from 'valibot';
import { type Answer, apiRequest, type RequestOptions } from '~/core/net/request';
import { baseKeyOf, currentServerBase } from '~/core/pairing/serverBase';

type Form<T> = v.GenericSchema<unknown, T>;
type Options = RequestOptions | AbortSignal;

const call = <T>(method: string, path: string, body: unknown, answer: Form<T>, options: Options = {}) =>
  apiRequest(method, path, body, { ...(options instanceof AbortSignal ? { signal: options } : options), answer });

/** The form of an answer that is handed on as it came. */
export const whole: Form<Answer> = v.looseObject({});

/** Reads something of a server. */
export const get = <T>(path: string, answer: Form<T>, options?: Options) =>
  call('GET', path, undefined, answer, options);

/** Has a server do something; most answers only say that it is done. */
export function post(path: string, body: object): Promise<Answer>;
export function post<T>(path: string, body: object, answer: Form<T>, options?: Options): Promise<T>;
export function post(path: string, body: object, answer: Form<unknown> = whole, options?: Options): Promise<unknown> {
  return call('POST', path, body, answer, options);
}

/** The option that sends a call to a server. The current one is not named, so that its own choice of servers holds. */
export const toServer = (server?: string | null): { at?: string } =>
  server && baseKeyOf(server) !== baseKeyOf(currentServerBase()) ? { at: server } : {};
