import * as v from 'valibot';
import { ApiError, awayOf, errorText, isAbort, refusal, refusalText, statusOf } from '~/core/model/apiError';
import { demoServerBase } from '~/core/model/buildSettings';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { authHeadersFor, pairingForServer, serverNameAt } from '~/core/servers/pairings';
import { baseKeyOf, currentServerBase, isSafeBase, normalizeBase, withoutSlash } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { isRecord } from '~/lib/data/records';
import { nowSeconds, sleep, steadyNow } from '~/lib/time';
import { requestHooks } from './requestHooks';
import { findMovedServer, knownMove } from './routing/moved';
import { noteServerTime } from './routing/serverClock';
import { lastAnsweredAt, noteAnswer, noteAsked, noteAway, noteProxyAnswer } from './routing/serverStatus';
import { homeServer, rememberThreadServer } from './routing/threadServers';
import { isChange, readText, type TimedInit, TimeoutError, timedFetch } from './timedFetch';

export interface RequestOptions {
  signal?: AbortSignal;
  priority?: RequestPriority;
  /** The request may outlive the page. */
  keepalive?: boolean;
  /** The only server to send to, past all routing. */
  server?: string;
  /** The thread that it is about. Its server gets the request, or the phone for its own chats. */
  session?: string;
  /** It changes what a service has: where that is shown from, or for something new where the service was chosen to be. */
  service?: 'shown' | 'chosen';
  /** It only sets a value, so it may be sent again where nobody knows whether it arrived. */
  repeatable?: boolean;
  /** How long the answer may take to begin, in ms. */
  limitMs?: number;
}

export type Answer = Record<string, unknown>;

/** A placeholder base for the chats that the phone itself serves. */
export const phoneBridgesBase = 'phone:bridges';

const retryWaitMs = 800;
const slowMs = 5_000;

/** Statuses from a proxy that mean the server itself is unreachable. */
export const retryStatuses = [502, 503, 504, 530];
/** With these, the server that was meant can't have taken the request. */
const isUnsentStatus = (status = 0) => [401, 503, 530].includes(status);

/** Whether a failed change was surely not made. */
export const isUnsent = (error: unknown) => isUnsentStatus(statusOf(error));

async function fetchWithRetry(url: string, init: TimedInit): Promise<Response> {
  try {
    return await timedFetch(url, init);
  } catch (error) {
    if (isAbort(error, init.signal) || error instanceof TimeoutError || isChange(init)) throw error;
    await sleep(retryWaitMs, init.signal ?? undefined);
    if (init.signal?.aborted) throw error;
    return await timedFetch(url, init);
  }
}

function connectionFailure(base: string, path: string, error: unknown, waited: number): ApiError {
  const slow = waited >= slowMs;
  const what = error instanceof Error && error.name === 'Error' ? error.message : String(error);
  requestHooks.log.failed(base, path, slow ? `${what} (slow: no answer in 5s or more)` : what);
  return new ApiError(
    translate(slow ? 'settings.slowToAnswer' : 'settings.couldNotReach', { server: serverNameAt(base) }),
    0,
    {},
    error,
    base,
  );
}

/** Whether an answer gives a reason, as a server's own refusals do, and a proxy's don't. */
async function givesReason(response: Response): Promise<boolean> {
  const { error, code } = parseAnswer(false, await readText(response.clone()).catch(() => ''));
  return Boolean(error || code);
}

async function recordOutcome(base: string, path: string, answer: Response): Promise<void> {
  const { status } = answer;
  const mayBeAway = retryStatuses.includes(status) && base !== demoServerBase;
  if (mayBeAway) requestHooks.log.failed(base, path, `HTTP ${status}`);
  else requestHooks.log.succeeded(base, path);
  if (mayBeAway && !(await givesReason(answer))) {
    awayOf.set(answer, { base, why: translate('settings.couldNotReach', { server: serverNameAt(base) }) });
    noteProxyAnswer(base);
  } else {
    noteAnswer(base, path, status);
  }
}

/** Where a request goes, and what it needs on the way. */
export interface Target {
  base: string;
  findMoved: (base: string) => Promise<string | null>;
}

/** A paired server; null for the current one. The caller may still have its address from before a move. */
export function targetAt(server: string | null): Target {
  const base = server && withoutSlash(knownMove(server) ?? server);
  const current = readCurrentPairing();
  // The user may reach the current server at another address than the one it was paired at.
  const own = [currentServerBase(), current?.server.base ?? ''].map(baseKeyOf);
  const isCurrent = !base || own.includes(baseKeyOf(base));
  const pairing = (isCurrent ? current : pairingForServer(base)) ?? undefined;
  const findMoved = async (failed: string) => (pairing ? findMovedServer(failed, pairing) : null);
  return { base: isCurrent ? currentServerBase() : base, findMoved };
}

/** Throws if the address is not safe to send a credential to. */
export function requireSafeServer(base: string): void {
  if (!base) throw new ApiError(translate('settings.noServerAddress'), 0);
  if (!isSafeBase(base)) throw new ApiError(translate('pairing.plainHttp', { server: base }), 0);
}

/** Whether a request that got no answer may have changed something, so that it must not be sent again. */
const mayBeDone = (init: TimedInit) => isChange(init) && !init.repeatable;

/** A server may have moved, and at its old address there may be a proxy, another site, or a server that refuses this device. */
const mayHaveMoved = ({ status, headers }: Response) =>
  [401, ...retryStatuses].includes(status) || headers.get('Content-Type')?.includes('text/html');

/** Sends one request to one server, looking up its new address once if that may have left. */
async function send(path: string, init: TimedInit, target: Target, mayMove = true): Promise<Response> {
  const { base } = target;
  requireSafeServer(base);
  // Some paths come from server data; anything but a plain path could change the host.
  if (!path.startsWith('/')) throw new ApiError(translate('settings.unclearAnswer'), 0);
  const since = steadyNow();
  const headers = { ...(init.headers as Record<string, string>), ...authHeadersFor(base) };
  /** Sends it to the server's new address, if it has moved, unless it may have reached the old one. */
  const follow = async (mayHaveArrived: boolean, cause?: unknown) => {
    const moved = mayMove ? await target.findMoved(base) : null;
    if (moved && mayHaveArrived) throw new ApiError(translate('thread.maybeSent'), 0, {}, cause, moved);
    return moved ? send(path, init, { ...target, base: moved }, false) : null;
  };
  let answer: Response;
  noteAsked(base);
  try {
    answer = await fetchWithRetry(normalizeBase(base) + path, { ...init, headers });
  } catch (error) {
    if (isAbort(error, init.signal)) throw error;
    const waited = steadyNow() - since;
    const followed = await follow(mayBeDone(init), error);
    if (followed) return followed;
    // It may only need longer for this one.
    if (!(error instanceof TimeoutError) || lastAnsweredAt(base) < since) noteAway(base);
    throw connectionFailure(base, path, error, waited);
  }
  if (mayHaveMoved(answer) && !init.signal?.aborted) {
    const followed = await follow(answer.status >= 500 && !isUnsentStatus(answer.status) && mayBeDone(init));
    if (followed) return followed;
  }
  await recordOutcome(base, path, answer);
  answeredBy.set(answer, base);
  if (answer.status === 401) requestHooks.unauthorized(base);
  return answer;
}

async function sendTo(path: string, init: TimedInit, server: string | null): Promise<Response> {
  const byPhone = server === phoneBridgesBase;
  return (byPhone && (await requestHooks.phone(path, init))) || send(path, init, targetAt(byPhone ? null : server));
}

/** Reads from the server that routing chose. The current server may stand in for one that provides a service. */
async function readRouted(path: string, init: TimedInit, server: string): Promise<Response> {
  const { choice } = requestHooks;
  const page = choice.currentPage();
  const answer = await sendTo(path, init, server).catch((error) => {
    // It may have moved, and failed at the new address too.
    if (statusOf(error) !== 0 || !choice.standIn(path, knownMove(server) ?? server)) throw error;
    return sendTo(path, init, null);
  });
  const base = answeredBy.get(answer);
  if (answer.ok && base) choice.noteShown(path, base, page);
  return answer;
}

/**
 * Sends a server-relative request with the server's credential: to `server` and no other (null is the current one),
 * or else wherever the path is routed. Resolves for any status and throws only when there is no response. Aborts propagate
 * unchanged.
 */
export const routedFetch = (path: string, init: TimedInit = {}, server?: string | null): Promise<Response> =>
  server === undefined ? readRouted(path, init, requestHooks.choice.serverFor(path)) : sendTo(path, init, server);

/** The error message of a failed response (which can have status 200); undefined for a success. */
function failureText(method: string, response: Response, answer: Answer): string | undefined {
  if (response.ok && answer.ok !== false) {
    return method === 'POST' && answer.stale === true ? translate('thread.staleChange') : undefined;
  }
  return refusalText(response, answer);
}

/** How some servers acknowledge a change: with `true`, or a word such as `OK`. */
const acknowledgement = /^\s*"?(?!false)[a-z]{1,12}[.!]?"?\s*$/i;

/**
 * Parses a response's JSON object. Nothing and `null` are an empty one, an acknowledgement of a change may be a word, and
 * a refusal needs no JSON. But a success that can't be read, such as one that was cut off, is a failure.
 */
export function parseAnswer(ok: boolean, text: string, isChange = false, away?: string): Answer {
  try {
    const answer: unknown = JSON.parse(text || 'null');
    if (answer === null) return {};
    if (isRecord(answer) && !Array.isArray(answer)) return answer;
  } catch {
    // Judged below.
  }
  if (!ok || (isChange && acknowledgement.test(text))) return {};
  throw new ApiError(translate('settings.unclearAnswer'), 0, {}, undefined, away);
}

/** The servers that have answered, by their responses. */
const answeredBy = new WeakMap<Response, string>();

/** What can't be read may come from the network in between, such as a hotel's. So a read of it is worth another try. */
export async function readAnswer(response: Response, signal?: AbortSignal, isChange?: boolean): Promise<Answer> {
  const base = answeredBy.get(response);
  const text = await readText(response).catch((error) => {
    if (signal?.aborted) throw error;
    if (!response.ok) return '';
    throw new ApiError(translate('settings.unclearAnswer'), 0, {}, error, base);
  });
  return parseAnswer(response.ok, text, isChange, base);
}

/** Takes a server's time from its answer: from the header or, where another site's page can't read that, from the dashboard. */
function readClock(path: string, response: Response, answer: Answer, askedAt: number): void {
  const base = answeredBy.get(response);
  const at = Date.parse(response.headers.get('Date') ?? '') / 1_000 || (path === '/dashboard' && Number(answer.at));
  if (response.ok && base && at) noteServerTime(base, at, askedAt);
}

/** Calls the server's JSON API, and checks its answer with a schema. Throws an `ApiError` for any unsuccessful response. */
export async function apiRequest<T = Answer>(
  method: string,
  path: string,
  body?: unknown,
  options: RequestOptions & { answer?: v.GenericSchema<unknown, T> } = {},
): Promise<T> {
  const { signal, priority, keepalive, limitMs, repeatable, server: named, session, service, answer: schema } = options;
  const server = named ?? requestHooks.choice.serverFor(path, body, { session, service });
  // The user may reach the current server at another address than the one by which threads name it.
  const holder = server === currentServerBase() ? homeServer() : server;
  const stamped = requestHooks.stamp(method, path, body, server);
  const watched = method === 'POST' ? requestHooks.log.watch(path, body, server) : undefined;
  const json = stamped !== undefined && {
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(stamped),
  };
  // With a cache, the browser holds a request back while an earlier one for the same path hangs.
  const cache = 'no-store' as const;
  const init = { method, signal, priority, keepalive, cache, limitMs, repeatable, ...json };

  let response: Response;
  const askedAt = nowSeconds();
  try {
    response = await (named === undefined && method === 'GET' ? readRouted : sendTo)(path, init, server);
  } catch (error) {
    if (isAbort(error, signal)) watched?.answered();
    else watched?.failed(errorText(error));
    throw error;
  }
  watched?.answered();

  const answer = await readAnswer(response, signal, isChange(init));
  readClock(path, response, answer, askedAt);
  const why = failureText(method, response, answer);
  // It is about this device's pairing with that server, wherever it shows.
  const refusedBy = response.status === 401 && answeredBy.get(response);
  const failure = why && refusedBy ? translate('common.labelled', { label: serverNameAt(refusedBy), value: why }) : why;
  if (failure !== undefined)
    throw new ApiError(failure, response.status, answer, undefined, awayOf.get(response)?.base);
  if (method === 'POST' && holder && typeof answer.session === 'string' && answer.session) {
    rememberThreadServer(answer.session, knownMove(holder) ?? holder);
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
