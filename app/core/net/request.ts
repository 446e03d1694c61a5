import * as v from 'valibot';
import { authHeaders, authHeadersFor, readCurrentPairing } from '~/core/pairing/pairings';
import { currentServerBase, isSafeBase, withoutSlash } from '~/core/pairing/serverBase';
import { type TextKey, translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { ApiError, isAbort } from './apiError';
import { findMovedCurrentServer, findMovedServer, knownMove } from './moved';
import { seams } from './seams';

export interface RequestOptions {
  signal?: AbortSignal;
  priority?: RequestPriority;
  /** The request may outlive the page. */
  keepalive?: boolean;
  /** The server to ask, where the choice by path and session does not serve. */
  at?: string;
}

/** Options that also say what the answer must look like. */
interface CheckedOptions<T> extends RequestOptions {
  answer: v.GenericSchema<unknown, T>;
}

export type Answer = Record<string, unknown>;

/** Stands in place of a server's address for the chats that the phone itself serves. */
export const phoneBridgesBase = 'phone:bridges';

const retryWaitMs = 800;
const slowMs = 5_000;

/** The server is not there, whatever answered in its place. */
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
  seams.log.failed(base, path, slow ? `${what} (slow: no answer in 5s or more)` : what);
  return new ApiError(translate(slow ? 'settings.slowToAnswer' : 'settings.couldNotReach', { server: base }), 0);
}

function recordOutcome(base: string, path: string, status: number): void {
  if (retryStatuses.includes(status)) seams.log.failed(base, path, `HTTP ${status}`);
  else seams.log.succeeded(base, path);
}

interface Target {
  base: string;
  /** The credential for the address that is asked now: a move changes it. */
  headers: (base: string) => Record<string, string>;
  findMoved: (base: string) => Promise<string | null>;
}

/** One request to one server, which is looked for once when it is not where it was. */
async function send(path: string, init: RequestInit, target: Target, mayMove = true): Promise<Response> {
  const { base } = target;
  if (!isSafeBase(base)) throw new ApiError(translate('pairing.plainHttp', { server: base }), 0);
  const since = Date.now();
  const headers = { ...(init.headers as Record<string, string>), ...target.headers(base) };
  const again = async () => {
    const moved = mayMove ? await target.findMoved(base) : null;
    return moved ? send(path, init, { ...target, base: moved }, false) : null;
  };
  let answer: Response;
  try {
    answer = await fetchWithRetry(base + path, { ...init, headers });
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

function sendToCurrent(path: string, init: RequestInit): Promise<Response> {
  const base = currentServerBase();
  if (!base) throw new ApiError(translate('settings.noServerAddress'), 0);
  const token = readCurrentPairing()?.token;
  return send(path, init, {
    base,
    headers: authHeaders,
    // The user may switch servers while a request fails: then it was not meant for the one that is current now.
    findMoved: (failed) => findMovedCurrentServer(failed, token),
  });
}

async function sendToOther(path: string, init: RequestInit, asked: string): Promise<Response> {
  // Whoever asks may still hold the address that the server has left.
  const base = withoutSlash(knownMove(asked) ?? asked);
  try {
    return await send(path, init, { base, headers: authHeadersFor, findMoved: findMovedServer });
  } catch (error) {
    const unreachable = error instanceof ApiError && error.status === 0;
    // It may have been found at a new address, and not have answered there either.
    const tried = knownMove(base) ?? base;
    if (!unreachable || !seams.choice.serves(path, tried)) throw error;
    seams.choice.markOffline(tried);
    return sendToCurrent(path, init);
  }
}

/**
 * Sends one request for a server-relative path to the server it is for, with that server's credential. Answers any
 * status; throws only when no answer came. An abort passes through as it is.
 */
export async function routedFetch(
  path: string,
  init: RequestInit = {},
  server: string | null = seams.choice.serverFor(path),
): Promise<Response> {
  if (server === phoneBridgesBase) return (await seams.phone(path, init)) ?? sendToCurrent(path, init);
  return server ? sendToOther(path, init, server) : sendToCurrent(path, init);
}

function failureText(answer: Answer, response: Response): string {
  const known = typeof answer.code === 'string' ? errorCodeMessages[answer.code] : undefined;
  if (known) return translate(known);
  return (typeof answer.error === 'string' && answer.error) || response.statusText || `HTTP ${response.status}`;
}

/** The JSON of an answer; one that is not JSON, or no record, counts as empty. */
export async function readAnswer(response: Response, signal?: AbortSignal): Promise<Answer> {
  try {
    const answer: unknown = await response.json();
    return typeof answer === 'object' && answer !== null ? (answer as Answer) : {};
  } catch (error) {
    if (signal?.aborted) throw error;
    return {};
  }
}

/** A JSON call of the server API. Throws an `ApiError` for every answer that is not a success. */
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
  const server = at ?? seams.choice.serverFor(path, body);
  const stamped = seams.stamp(method, path, body, server);
  const watched = method === 'POST' ? seams.log.watch(path, body) : undefined;
  const headers = { ...authHeaders(), ...(stamped === undefined ? {} : { 'Content-Type': 'application/json' }) };
  const init = { method, signal, priority, headers, keepalive, body: stamped && JSON.stringify(stamped) };

  let response: Response;
  try {
    response = await routedFetch(path, init as RequestInit, server);
  } catch (error) {
    if (isAbort(error, signal)) watched?.answered();
    else watched?.failed(error instanceof Error ? error.message : String(error));
    throw error;
  }
  watched?.answered();

  const answer = await readAnswer(response, signal);
  if (!response.ok || answer.ok === false) throw new ApiError(failureText(answer, response), response.status, answer);
  if (method === 'POST' && answer.stale === true) {
    throw new ApiError(translate('thread.staleChange'), response.status, answer);
  }
  const home = at ?? seams.choice.serverFor(path, body);
  if (method === 'POST' && home && typeof answer.session === 'string' && answer.session) {
    seams.choice.rememberThread(answer.session, knownMove(home) ?? home);
  }
  const read = v.safeParse(schema ?? v.any(), answer);
  if (read.success) return read.output;
  throw new ApiError(translate('settings.unclearAnswer'), response.status, answer);
}

/** Refuses the answer of a list read that holds no list. */
export function requireSessionList<T extends Answer>(answer: T): T {
  if (Array.isArray(answer.sessions)) return answer;
  const why = typeof answer.error === 'string' && answer.error ? answer.error : translate('settings.noListInAnswer');
  throw new ApiError(why, 200, answer);
}
