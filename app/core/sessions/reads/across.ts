import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { loadCachedTargets } from '~/core/cache/lists';
import { type Answer, apiRequest, requireSessionList } from '~/core/net/request';
import { noteHomeListed } from '~/core/net/routing/homeListed';
import { markServerStatus, serverStatusMark } from '~/core/net/routing/serverStatus';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { sleep } from '~/lib/time';
import { type SessionStates, sessionStates, type TargetsList, targetsList } from './listAnswers';
import { type Listed, mergeSessionRows } from './mergeRows';
import { withPhoneChats } from './phoneChats';

/** How much longer than the current server the others may take. Later answers count in the next read. */
const extraWaitMs = 3_000;

/** What a server answered last. */
export interface ServerResult<T> {
  server: ServerInUse;
  res?: T;
  /** How many of its requests have failed since. */
  failures: number;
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
    markServerStatus(server.base, null, marked);
    return answer;
  } catch (error) {
    markServerStatus(server.base, error, marked);
    throw error;
  }
}

/**
 * A read that queries every server in use. It fails only with the current server: the others are represented by their
 * last answers, and none of them can hold it up.
 */
export function readOfAll<T>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  check: (answer: Answer) => Answer = (answer) => answer,
) {
  const parse = (answer: Answer) => v.parse(schema, check(answer));
  /** By the server's address. */
  const results = serverStore<ReadonlyMap<string, Omit<ServerResult<T>, 'server'>>>(new Map());
  const pending = serverStore<ReadonlyMap<string, Promise<void>>>(new Map());
  const resultOf = (server: ServerInUse): ServerResult<T> => ({
    server,
    ...(results.get().get(server.base) ?? { failures: 0 }),
  });

  /** Joins the request under way, so that a silent server doesn't collect one for every read. */
  function ask(server: ServerInUse): Promise<void> {
    const isSameServer = sameServerCheck();
    const settle = (next: (last: ServerResult<T>) => Omit<ServerResult<T>, 'server'>) => {
      if (!isSameServer()) return;
      pending.set((all) => new Map([...all].filter(([base]) => base !== server.base)));
      results.set((all) => new Map(all).set(server.base, next(resultOf(server))));
    };
    const start = () =>
      askOtherServer(server, path)
        .then(parse)
        .then(
          (res) => settle(() => ({ res, failures: 0 })),
          () => settle(({ res, failures }) => ({ res, failures: failures + 1 })),
        );
    const asked = pending.get().get(server.base) ?? start();
    pending.set((all) => new Map(all).set(server.base, asked));
    return asked;
  }

  return async (signal?: AbortSignal) => {
    const servers = serversInUse();
    const others = servers.filter(({ current }) => !current);
    const asked = others.map((server) => {
      const isOffline = serverStatusMark(server.base) === 'offline';
      const answered = ask(server);
      return isOffline ? undefined : answered;
    });
    const answer = parse(await apiRequest('GET', path, undefined, signal));
    if (others.length) await Promise.race([Promise.all(asked), sleep(extraWaitMs, signal)]);
    return { answer, others: others.map(resultOf), current: servers.find(({ current }) => current) };
  };
}

/** Records where the threads of a merged list live. */
function learnServers(rows: Listed[], current?: ServerInUse): void {
  for (const { session, server, frozen } of rows) {
    const isHome = !server || server.base === current?.base;
    if (!isHome) rememberThreadServer(session, server.base);
    else if (!frozen) rememberThreadServer(session, null);
  }
}

const readTargets = readOfAll('/targets', targetsList, requireSessionList);
const readAllTargets = readOfAll('/targets?history=all', targetsList, requireSessionList);
const readStates = readOfAll('/sessions/state', sessionStates, requireSessionList);

/** The user's conversations on every server in use. */
export async function fetchTargetsAcross(signal?: AbortSignal, history = false): Promise<TargetsList> {
  const isSameServer = sameServerCheck();
  const { answer, others, current } = await (history ? readAllTargets : readTargets)(signal);
  if (!others.length) return answer;
  for (const { server, failures, res } of others) if (res && !failures) void refreshServerInfo(server.base);

  const cached = others.every(({ res }) => res) ? [] : ((await loadCachedTargets())?.sessions ?? []);
  const sessions = mergeSessionRows([
    { server: current, rows: answer.sessions },
    ...others.map(({ server, res }) => ({
      server,
      rows: res?.sessions ?? cached.filter((row) => row.server?.base === server.base),
    })),
  ]);
  // If the server changed meanwhile, these threads don't belong to the new one.
  if (!isSameServer()) return { ...answer, sessions };
  const ownRows = answer.sessions.filter(({ frozen }) => !frozen);
  noteHomeListed(
    history ? 'targets-all' : 'targets',
    ownRows.map(({ session }) => session),
  );
  learnServers(sessions, current);
  return { ...answer, sessions };
}

/** All conversations of the user: those of the servers, and those that the phone itself holds. */
export const fetchTargets = (signal?: AbortSignal, history = false) =>
  withPhoneChats(fetchTargetsAcross(signal, history));

/** The session states from every server in use. */
export async function fetchSessionStates(signal?: AbortSignal): Promise<SessionStates> {
  const { answer, others, current } = await readStates(signal);
  if (!others.length) return answer;
  const sessions = mergeSessionRows([
    { server: current, rows: answer.sessions },
    ...others.map(({ server, res }) => ({ server, rows: res?.sessions ?? [] })),
  ]);
  const counts = [answer, ...others.map(({ res }) => res)].flatMap((states) =>
    states?.unheard ? [states.unheard] : [],
  );
  return { ...answer, sessions, unheard: counts.length ? Object.assign({}, ...counts) : undefined };
}
