import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { loadCachedTargets } from '~/core/cache/lists';
import { type Answer, apiRequest, requireSessionList } from '~/core/net/request';
import { noteHomeListed } from '~/core/net/routing/homeListed';
import { markServerStatus } from '~/core/net/routing/serverStatus';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { type SessionStates, type StateRow, sessionStates, type TargetsList, targetsList } from './listAnswers';
import { type Listed, mergeSessionRows, type ServerRows } from './mergeRows';
import { withPhoneChats } from './phoneChats';

/** What a server answered; nothing when it failed. */
export interface ServerResult<T> {
  server: ServerInUse;
  res?: T;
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

/** Asks every server but the current one. Never fails. */
export const fromOtherServers = (
  servers: ServerInUse[],
  path: string,
  signal?: AbortSignal,
): Promise<ServerResult<Answer>[]> =>
  Promise.all(
    servers
      .filter(({ current }) => !current)
      .map(async (server) => ({ server, res: await askOtherServer(server, path, signal).catch(() => undefined) })),
  );

/** Records where the threads of a merged list live. */
function learnServers(rows: Listed[], current?: ServerInUse): void {
  for (const { session, server, frozen } of rows) {
    const isHome = !server || server.base === current?.base;
    if (!isHome) rememberThreadServer(session, server.base);
    else if (!frozen) rememberThreadServer(session, null);
  }
}

/** Each server's last list, used while that server is unreachable. */
class LastLists<Row extends Listed> {
  private readonly lists = serverStore<ReadonlyMap<string, Row[]>>(new Map());

  take({ server, res }: ServerResult<{ sessions: Row[] }>, cached: Row[] = []): ServerRows<Row> {
    if (res) this.lists.set((lists) => new Map(lists).set(server.base, res.sessions));
    const rows = this.lists.get().get(server.base) ?? cached.filter((row) => row.server?.base === server.base);
    return { server, rows };
  }
}

const lastTargets = { targets: new LastLists<SessionRow>(), 'targets-all': new LastLists<SessionRow>() };
const lastStates = new LastLists<StateRow>();

/** Queries every server in use. Returns the current server's response and those of the others, if any. */
export async function askAll<T>(
  path: string,
  schema: v.GenericSchema<unknown, T>,
  signal?: AbortSignal,
  check = (answer: Answer) => answer,
) {
  const servers = serversInUse();
  const asked = servers.length < 2 ? [] : fromOtherServers(servers, path, signal);
  const answer = v.parse(schema, check(await apiRequest('GET', path, undefined, signal)));
  const others = (await asked).map(({ server, res }): ServerResult<T> => {
    const read = v.safeParse(schema, res);
    return { server, res: read.success ? read.output : undefined };
  });
  return { answer, others, current: servers.find(({ current }) => current) };
}

/** The user's conversations on every server in use. */
export async function fetchTargetsAcross(signal?: AbortSignal, history = false): Promise<TargetsList> {
  const path = history ? '/targets?history=all' : '/targets';
  const isSameServer = sameServerCheck();
  const { answer, others, current } = await askAll(path, targetsList, signal, requireSessionList);
  if (!others.length) return answer;
  for (const { server, res } of others) if (res) void refreshServerInfo(server.base);

  const kind = history ? 'targets-all' : 'targets';
  const cached = others.every(({ res }) => res) ? undefined : await loadCachedTargets();
  const sessions = mergeSessionRows([
    { server: current, rows: answer.sessions },
    ...others.map((result) => lastTargets[kind].take(result, cached?.sessions)),
  ]);
  // If the server changed meanwhile, these threads don't belong to the new one.
  if (!isSameServer()) return { ...answer, sessions };
  const ownRows = answer.sessions.filter(({ frozen }) => !frozen);
  noteHomeListed(
    kind,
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
  const { answer, others, current } = await askAll('/sessions/state', sessionStates, signal, requireSessionList);
  if (!others.length) return answer;
  const sessions = mergeSessionRows([
    { server: current, rows: answer.sessions },
    ...others.map((result) => lastStates.take(result)),
  ]);
  const counts = [answer, ...others.map(({ res }) => res)].flatMap((states) =>
    states?.unheard ? [states.unheard] : [],
  );
  return { ...answer, sessions, unheard: counts.length ? Object.assign({}, ...counts) : undefined };
}
