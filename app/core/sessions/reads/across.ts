import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { withQuery } from '~/core/api/call';
import { loadCachedTargets } from '~/core/cache/lists';
import { type Answer, apiRequest, requireSessionList, routedFetch } from '~/core/net/request';
import { markServerStatus } from '~/core/net/routing/serverStatus';
import { forgetThreadServer, lacksThread, setThreadServer, threadHolders } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { atPresentAddress, lastAnswers, type ServerResult } from './lastAnswers';
import { type FetchedList, type SessionStates, sessionStates, targetsList } from './listAnswers';
import { type Listed, mergeSessionRows, rowsOfHolders, type ServerRows } from './mergeRows';
import { withPhoneChats } from './phoneChats';

const spacingMs = 10 * 60_000;
/** When each thread was last asked about, in ms. */
const checkedAt = new Map<string, number>();

/**
 * A server may have given a thread away, or lost it, without ever listing it as frozen. When only others list a thread,
 * so that it is missing from the merged list, this asks the server that held it. If that no longer has it, the next list
 * shows it as the other one's.
 */
export async function checkHolders(lists: ServerRows<Listed>[], merged: Listed[]): Promise<void> {
  const holderOf = threadHolders();
  const shown = new Set(merged.map(({ session }) => session));
  const missing = lists.flatMap(({ rows }) => rows.map(({ session }) => session)).filter((one) => !shown.has(one));
  for (const session of missing) {
    const holder = holderOf(session);
    if (!holder || Date.now() - (checkedAt.get(session) ?? 0) < spacingMs) continue;
    checkedAt.set(session, Date.now());
    const path = withQuery('/conversation/log', { session, limit: 1 });
    const answer = await routedFetch(path, { priority: 'low' }, holder).catch(() => undefined);
    // Its server is away, so it can't be asked about the others either.
    if (!answer) return;
    if (lacksThread(answer)) forgetThreadServer(session, holder);
  }
}

/** Queries a server other than the current one, and records its status. */
export async function askOtherServer(
  server: ServerInUse,
  path: string,
  signal?: AbortSignal,
  marked = path,
): Promise<Answer> {
  try {
    const answer = await apiRequest('GET', path, undefined, { at: server.base, signal });
    markServerStatus(atPresentAddress(server).base, null, marked);
    return answer;
  } catch (error) {
    markServerStatus(atPresentAddress(server).base, error, marked);
    throw error;
  }
}

/**
 * A read that queries every server in use, the current one first. It fails only with the current server: the others are
 * represented by their last answers, and none of them can hold it up.
 */
export function readOfAll<T>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  check: (answer: Answer) => Answer = (answer) => answer,
) {
  const parse = (answer: Answer) => v.parse(schema, check(answer));
  const askOthers = lastAnswers((server) => askOtherServer(server, path).then(parse));

  return async (signal?: AbortSignal) => {
    const servers = serversInUse();
    const current = servers.find((server) => server.current);
    const others = askOthers(servers.filter((server) => server !== current));
    const askedAt = Date.now();
    const answer = parse(await apiRequest('GET', path, undefined, signal));
    const own: ServerResult<T> = { server: current && atPresentAddress(current), res: answer, askedAt, failures: 0 };
    return { answer, askedAt, results: [own, ...(await others(signal))] };
  };
}

/** Records where the threads of a list live: at the server of each row or, where the rows are not tagged, at `own`. */
export function learnServers(rows: Listed[], own?: ServerInUse): void {
  // The newest come first in a list, and are to be remembered longest.
  for (const { session, server = own } of [...rows].reverse()) if (server) setThreadServer(session, server.base);
}

const readTargets = readOfAll('/targets', targetsList, requireSessionList);
const readAllTargets = readOfAll('/targets?history=all', targetsList, requireSessionList);
const readStates = readOfAll('/sessions/state', sessionStates, requireSessionList);

/** The user's conversations on every server in use. */
export async function fetchTargetsAcross(signal?: AbortSignal, history = false): Promise<FetchedList> {
  const { answer, askedAt, results } = await (history ? readAllTargets : readTargets)(signal);
  const [own, ...others] = results;
  if (!others.length) {
    learnServers(answer.sessions, own?.server);
    return { ...answer, askedAt: () => askedAt };
  }
  for (const { server, failures, res } of others) if (server && res && !failures) void refreshServerInfo(server.base);

  const cached = others.every(({ res }) => res) ? [] : ((await loadCachedTargets())?.sessions ?? []);
  const holderOf = threadHolders();
  // A list that was stored when there was one server doesn't name it.
  const cachedOf = (base?: string) =>
    cached.filter(({ session, server }) => (server?.base ?? holderOf(session)) === base);
  const lists = results.map(({ server, res }) => ({ server, rows: res?.sessions ?? cachedOf(server?.base) }));
  const sessions = mergeSessionRows(lists, holderOf);
  const askedOf = new Map(results.map(({ server, askedAt }) => [server?.base, askedAt]));
  learnServers(sessions);
  void checkHolders(lists, sessions);
  return { ...answer, sessions, askedAt: ({ server }) => askedOf.get(server?.base) ?? askedAt };
}

/** All conversations of the user: those of the servers, and those that the phone itself holds. */
export const fetchTargets = (signal?: AbortSignal, history = false) =>
  withPhoneChats(fetchTargetsAcross(signal, history));

/** The session states from every server in use. */
export async function fetchSessionStates(signal?: AbortSignal): Promise<SessionStates> {
  const { answer, results } = await readStates(signal);
  if (results.length < 2) return answer;
  const lists = results.map(({ server, res }) => ({ server, rows: res?.sessions ?? [] }));
  const holderOf = threadHolders();
  const sessions = mergeSessionRows(lists, holderOf);
  const counts = results.flatMap(({ server, res }) =>
    Object.entries(res?.unheard ?? {}).map(([session, count]) => ({ session, count, server })),
  );
  const unheard = rowsOfHolders(counts, holderOf).map(({ session, count }) => [session, count]);
  return {
    ...answer,
    sessions,
    unheard: results.some(({ res }) => res?.unheard) ? Object.fromEntries(unheard) : undefined,
  };
}
