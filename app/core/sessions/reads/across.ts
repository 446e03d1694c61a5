import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { loadCachedStates, loadCachedTargets } from '~/core/cache/lists';
import { type Answer, apiRequest, type RequestOptions, requireSessionList } from '~/core/net/request';
import { serverTest } from '~/core/net/routing/byServer';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { setThreadServer, threadHolders } from '~/core/net/routing/threadServers';
import { serversInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { atPresentAddress, lastAnswers, type ServerResult } from './lastAnswers';
import { type FetchedList, type SessionStates, sessionStates, type TargetsList, targetsList } from './listAnswers';
import { firstOfEach, type Listed, type Marked, markRows, mergeSessionRows } from './mergeRows';
import { withPhoneChats } from './phoneChats';

/** Whether rows are tagged with their server. */
export const hasSeveralServers = () => serversInUse().length > 1;

/**
 * A read that asks every server in use. None can hold it up or make it fail while another one answers. Those that have
 * unpaired this device are left out. `read` wraps the request to each server, such as that of `changesOver`.
 */
export function readOfAll<T>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  check: (answer: Answer) => Answer = (answer) => answer,
  read: (at: string, fetch: () => Promise<T>) => Promise<T> = (_, fetch) => fetch(),
) {
  const ask = (at: string, options: RequestOptions) =>
    read(at, async () => v.parse(schema, check(await apiRequest('GET', path, undefined, options))));
  const askAll = lastAnswers(({ base }) => ask(base, { at: base }));

  return async (signal?: AbortSignal, reuse?: boolean): Promise<ServerResult<T>[]> => {
    const servers = serversInUse();
    if (servers.length > 1) {
      const results = await askAll(servers, signal, reuse);
      if (results[0]?.error && results.every(({ error }) => error)) throw results[0].error;
      return results.filter(({ server }) => serverStatus(server.base) !== 'unpaired');
    }
    const askedAt = Date.now();
    const res = await ask(servers[0]?.base ?? currentServerBase(), { signal });
    return [{ server: servers[0] && atPresentAddress(servers[0]), res, askedAt, failures: 0 }];
  };
}

/**
 * Records where the threads of a list live: at the server of each row or, where the rows are not tagged, at the only one.
 * While the server that holds a thread can't say so, no other one gets it.
 */
export function learnServers(rows: Listed[], results: ServerResult<unknown>[]): void {
  const holderOf = threadHolders();
  const answered = results.flatMap(({ server, res }) => (server && res ? server.base : []));
  // The newest come first in a list, and are to be remembered longest.
  for (const { session, server = results[0]?.server } of [...rows].reverse()) {
    const holder = holderOf(session);
    if (server && (!holder || answered.includes(holder))) setThreadServer(session, server.base);
  }
}

const readTargets = readOfAll('/targets', targetsList, requireSessionList);
const readAllTargets = readOfAll('/targets?history=all', targetsList, requireSessionList);
const readStates = readOfAll('/sessions/state', sessionStates, requireSessionList);

type Facts = Omit<TargetsList, 'sessions'>;

/** How much mail waits for each project on all servers together. */
function addMail(lists: TargetsList[]): Record<string, number> {
  const mail = new Map<string, number>();
  for (const [project, n] of lists.flatMap((list) => Object.entries(list.project_mail))) {
    mail.set(project, (mail.get(project) ?? 0) + n);
  }
  return Object.fromEntries(mail);
}

/**
 * What the lists say beside the sessions, the current server first. Projects of one name are one project, as their threads
 * share its filter. `stored`, the last merged list, stands for the servers that have not answered yet.
 */
function mergeFacts(results: ServerResult<TargetsList>[], stored?: TargetsList): Facts {
  const answers = results.flatMap(({ res }) => res ?? []);
  const known = stored ? [...answers, stored] : answers;
  const all = <Row extends Marked>(rowsOf: (list: TargetsList) => Row[]): Row[] =>
    results.flatMap(({ server, res }) => {
      if (res) return markRows({ server, rows: rowsOf(res) });
      const isOwn = serverTest(server?.base);
      return stored ? rowsOf(stored).filter((row) => isOwn(row.server?.base)) : [];
    });
  const merged = <T>(partOf: (list: TargetsList) => Record<string, T> | undefined): Record<string, T> =>
    Object.assign({}, ...known.map(partOf).reverse());
  const links = results.flatMap(({ server, res }) => (res ? [[server?.base ?? '', res.thread_link]] : []));
  return {
    places: all(({ places }) => places),
    spaces: firstOfEach(
      all(({ spaces }) => spaces),
      ({ id }) => id,
    ),
    project_mail: addMail(answers),
    project_groups: merged((list) => list.project_groups),
    project_checkouts: merged((list) => list.project_checkouts),
    thread_link: (results[0]?.res ?? stored)?.thread_link ?? '',
    thread_links: { ...stored?.thread_links, ...Object.fromEntries(links) },
    agent_workspaces: known.some((list) => list.agent_workspaces)
      ? firstOfEach(
          all((list) => list.agent_workspaces ?? []),
          ({ project }) => project,
        )
      : undefined,
  };
}

/** The user's conversations on every server in use. */
export async function fetchTargetsAcross(signal?: AbortSignal, history = false, reuse?: boolean): Promise<FetchedList> {
  const results = await (history ? readAllTargets : readTargets)(signal, reuse);
  const [own] = results;
  if (!hasSeveralServers() && own?.res) {
    learnServers(own.res.sessions, results);
    return { ...own.res, askedAt: () => own.askedAt };
  }
  for (const { server, failures, res } of results) {
    if (server && !server.current && res && !failures) void refreshServerInfo(server.base);
  }

  const stored = results.every(({ res }) => res) ? undefined : await loadCachedTargets();
  const holderOf = threadHolders();
  // A stored list may name no server, or one by an address that another has taken since.
  const cachedOf = (base?: string) => {
    const isOwn = serverTest(base);
    return (stored?.sessions ?? []).filter(({ session, server }) => isOwn(holderOf(session) ?? server?.base));
  };
  const lists = results.map(({ server, res }) => ({ server, rows: res?.sessions ?? cachedOf(server?.base) }));
  const sessions = mergeSessionRows(lists, holderOf);
  const askedOf = new Map(results.map(({ server, askedAt }) => [server?.base, askedAt]));
  learnServers(sessions, results);
  const never = Number.NEGATIVE_INFINITY;
  return {
    ...mergeFacts(results, stored),
    sessions,
    askedAt: ({ server }) => askedOf.get(server?.base) ?? never,
    missing: results.flatMap(({ server, res, error }) =>
      server && (error || !res) ? [{ base: server.base, name: server.name, error }] : [],
    ),
  };
}

/** All conversations of the user: those of the servers, and those that the phone itself holds. */
export const fetchTargets = (signal?: AbortSignal, history?: boolean, reuse?: boolean) =>
  withPhoneChats(fetchTargetsAcross(signal, history, reuse));

/** The session states from every server in use. */
export async function fetchSessionStates(signal?: AbortSignal): Promise<SessionStates> {
  const results = await readStates(signal);
  const stored = results.every(({ res }) => res) ? undefined : await loadCachedStates();
  const storedOf = (base?: string) => {
    const isOwn = serverTest(base);
    return (stored?.sessions ?? []).filter(({ server }) => isOwn(server?.base));
  };
  const lists = results.map(({ server, res }) => ({ server, rows: res?.sessions ?? storedOf(server?.base) }));
  const restarts = results.flatMap(({ server, res }) => (res?.restart ? [[server?.base ?? '', res.restart]] : []));
  if (!hasSeveralServers()) return { ...(results[0]?.res ?? { sessions: [] }), restarts: Object.fromEntries(restarts) };
  const holderOf = threadHolders();
  const counts = results.map(({ server, res }) => ({
    server,
    rows: Object.entries(res?.unheard ?? {}).map(([session, count]) => ({ session, count })),
  }));
  const unheard = mergeSessionRows(counts, holderOf).map(({ session, count }) => [session, count]);
  return {
    sessions: mergeSessionRows(lists, holderOf),
    unheard: results.some(({ res }) => res?.unheard) ? Object.fromEntries(unheard) : undefined,
    restarts: Object.fromEntries(restarts),
  };
}
