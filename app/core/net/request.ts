import * as v from 'valibot';
import { authHeaders, authHeadersFor, readCurrentPairing } from '~/core/pairing/pairings';
import { currentServerBase, isSafeBase, normalizeBase, withoutSlash } from '~/core/pairing/serverBase';
import { type TextKey, translate } from '~/i18n/runtime';
import { isRecord, own } from '~/lib/data/records';
import { sleep } from '~/lib/time';
import { ApiError, errorText, isAbort, refusal, refusalText, statusOf } from './apiError';
import { requestHooks } from './requestHooks';
import { findMovedCurrentServer, findMovedServer, knownMove } from './routing/moved';

export interface RequestOptions {
  signal?: AbortSignal;
  priority?: RequestPriority;
  /** The request may outlive the page. */
  keepalive?: boolean;
  /** The server to send to, overriding routing by path and session. */
  at?: string;
}

/** Options with a schema for the response. */
interface CheckedOptions<T> extends RequestOptions {
  answer: v.GenericSchema<unknown, T>;
}

export type Answer = Record<string, unknown>;

/** A placeholder base for the chats that the phone itself serves. */
export const phoneBridgesBase = 'phone:bridges';

const retryWaitMs = 800;
const slowMs = 5_000;

/** Statuses from a proxy that mean the server itself is unreachable. */
export const retryStatuses = [502, 503, 504, 530];

const errorCodeMessages: Record<string, TextKey> = {
  device_expired: 'devices.expiredHere',
  off_network: 'devices.offNetwork',
  no_speakers: 'devices.noSpeakers',
};

async function fetchWithRetry(url: string, init: RequestInit): Promise<Response> {
  try {
    return await fetch(url, init);
  } catch (error) {
    if (isAbort(error, init.signal) || (init.method ?? 'GET') !== 'GET') throw error;
    await sleep(retryWaitMs, init.signal ?? undefined);
    if (init.signal?.aborted) throw error;
    return await fetch(url, init);
  }
}

function connectionFailure(base: string, path: string, error: unknown, waited: number): ApiError {
  const slow = waited >= slowMs;
  const what = error instanceof Error && error.name === 'Error' ? error.message : String(error);
  requestHooks.log.failed(base, path, slow ? `${what} (slow: no answer in 5s or more)` : what);
  return new ApiError(translate(slow ? 'settings.slowToAnswer' : 'settings.couldNotReach', { server: base }), 0);
}

function recordOutcome(base: string, path: string, status: number): void {
  if (retryStatuses.includes(status)) requestHooks.log.failed(base, path, `HTTP ${status}`);
  else requestHooks.log.succeeded(base, path);
}

/** Where a request goes, and what it needs on the way. */
export interface Target {
  base: string;
  /** The credential for the address that is asked now: a move changes it. */
  headers: (base: string) => Record<string, string>;
  findMoved: (base: string) => Promise<string | null>;
}

export function currentTarget(): Target {
  const token = readCurrentPairing()?.token;
  // If the user switched servers during the request, don't retry it against the new one.
  const findMoved = (failed: string) => findMovedCurrentServer(failed, token);
  return { base: currentServerBase(), headers: authHeaders, findMoved };
}

/** Another paired server. The caller may still have its address from before a move. */
export const otherTarget = (server: string): Target => ({
  base: withoutSlash(knownMove(server) ?? server),
  headers: authHeadersFor,
  findMoved: findMovedServer,
});

/** Throws if the address is not safe to send a credential to. */
export function requireSafeServer(base: string): void {
  if (!base) throw new ApiError(translate('settings.noServerAddress'), 0);
  if (!isSafeBase(base)) throw new ApiError(translate('pairing.plainHttp', { server: base }), 0);
}

/** Sends one request to one server, looking up its new address once if it is unreachable. */
async function send(path: string, init: RequestInit, target: Target, mayMove = true): Promise<Response> {
  const { base } = target;
  requireSafeServer(base);
  // Some paths come from server data; anything but a plain path could change the host.
  if (!path.startsWith('/')) throw new ApiError(translate('settings.unclearAnswer'), 0);
  const since = Date.now();
  const headers = { ...(init.headers as Record<string, string>), ...target.headers(base) };
  const again = async () => {
    const moved = mayMove ? await target.findMoved(base) : null;
    return moved ? send(path, init, { ...target, base: moved }, false) : null;
  };
  let answer: Response;
  try {
    answer = await fetchWithRetry(normalizeBase(base) + path, { ...init, headers });
  } catch (error) {
    if (isAbort(error, init.signal)) throw error;
    const waited = Date.now() - since;
    const moved = await again();
    if (moved) return moved;
    throw connectionFailure(base, path, error, waited);
  }
  if (retryStatuses.includes(answer.status) && !init.signal?.aborted) {
    const moved = await again();
    if (moved) return moved;
  }
  recordOutcome(base, path, answer.status);
  return answer;
}

const sendToCurrent = (path: string, init: RequestInit) => send(path, init, currentTarget());

async function sendToOther(path: string, init: RequestInit, server: string): Promise<Response> {
  const target = otherTarget(server);
  try {
    return await send(path, init, target);
  } catch (error) {
    const unreachable = statusOf(error) === 0;
    // It may have moved, and failed at the new address too.
    const tried = knownMove(target.base) ?? target.base;
    if (!unreachable || !requestHooks.choice.serves(path, tried)) throw error;
    requestHooks.choice.markOffline(tried);
    return sendToCurrent(path, init);
  }
}

/**
 * Routes a server-relative request to its server, with that server's credential. Resolves for any status and throws
 * only when there is no response. Aborts propagate unchanged.
 */
export async function routedFetch(
  path: string,
  init: RequestInit = {},
  server: string | null = requestHooks.choice.serverFor(path),
): Promise<Response> {
  if (server === phoneBridgesBase) return (await requestHooks.phone(path, init)) ?? sendToCurrent(path, init);
  return server ? sendToOther(path, init, server) : sendToCurrent(path, init);
}

/** The error message of a failed response (which can have status 200); undefined for a success. */
function failureText(method: string, response: Response, answer: Answer): string | undefined {
  if (response.ok && answer.ok !== false) {
    return method === 'POST' && answer.stale === true ? translate('thread.staleChange') : undefined;
  }
  const known = typeof answer.code === 'string' ? own(errorCodeMessages, answer.code) : undefined;
  return known ? translate(known) : refusalText(response, answer);
}

/** A response's JSON object; anything else reads as an empty object. */
export async function readAnswer(response: Response, signal?: AbortSignal): Promise<Answer> {
  try {
    const answer: unknown = await response.json();
    return isRecord(answer) ? answer : {};
  } catch (error) {
    if (signal?.aborted) throw error;
    return {};
  }
}

/** Calls the server's JSON API. Throws an `ApiError` for any unsuccessful response. */
export function apiRequest<T>(method: string, path: string, body: unknown, options: CheckedOptions<T>): Promise<T>;
export function apiRequest(
  method: string,
  path: string,
  body?: unknown,
  options?: RequestOptions | AbortSignal,
): Promise<Answer>;
export async function apiRequest(
  method: string,
  path: string,
  body?: unknown,
  options: RequestOptions | CheckedOptions<unknown> | AbortSignal = {},
): Promise<unknown> {
  const given: RequestOptions & Partial<CheckedOptions<unknown>> =
    options instanceof AbortSignal ? { signal: options } : options;
  const { signal, priority, keepalive, at, answer: schema } = given;
  const server = at ?? requestHooks.choice.serverFor(path, body);
  const stamped = requestHooks.stamp(method, path, body, server);
  const watched = method === 'POST' ? requestHooks.log.watch(path, body) : undefined;
  const json = stamped !== undefined && {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(stamped),
  };
  const init = { method, signal, priority, keepalive, ...json };

  let response: Response;
  try {
    response = await routedFetch(path, init, server);
  } catch (error) {
    if (isAbort(error, signal)) watched?.answered();
    else watched?.failed(errorText(error));
    throw error;
  }
  watched?.answered();

  const answer = await readAnswer(response, signal);
  const failure = failureText(method, response, answer);
  if (failure !== undefined) throw new ApiError(failure, response.status, answer);
  const home = at ?? requestHooks.choice.serverFor(path, body);
  if (method === 'POST' && home && typeof answer.session === 'string' && answer.session) {
    requestHooks.choice.rememberThread(answer.session, knownMove(home) ?? home);
  }
  const read = v.safeParse(schema ?? v.any(), answer);
  if (read.success) return read.output;
  throw new ApiError(translate('settings.unclearAnswer'), response.status, answer);
}

/** Throws if a list response contains no list. */
export function requireSessionList<T extends Answer>(answer: T): T {
  if (Array.isArray(answer.sessions)) return answer;
  throw refusal({ status: 200, statusText: translate('settings.noListInAnswer') }, answer);
}
