import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { listsForgotten, loadCachedTargets } from '~/core/cache/lists';
import { type Answer, apiRequest, requireSessionList } from '~/core/net/request';
import { noteHomeListed } from '~/core/net/routing/homeListed';
import { markServerStatus } from '~/core/net/routing/serverStatus';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { type SessionStates, type StateRow, sessionStates, type TargetsList, targetsList } from './listAnswers';
import { type Listed, mergeSessionRows, type ServerRows } from './mergeRows';

/** What a server answered; nothing when it failed. */
export interface ServerResult<T> {
  server: ServerInUse;
  res?: T;
}

/** Asks a server that is not the current one, and marks how it went. */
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

/** What each server last listed: it stands in while the server does not answer. */
class LastLists<Row extends Listed> {
  private readonly lists = new Map<string, Row[]>();

  constructor() {
    listsForgotten.subscribe(() => this.lists.clear());
  }

  take({ server, res }: ServerResult<{ sessions: Row[] }>, cached: Row[] = []): ServerRows<Row> {
    if (res) this.lists.set(server.base, res.sessions);
    const rows = this.lists.get(server.base) ?? cached.filter((row) => row.server?.base === server.base);
    return { server, rows };
  }
}

const lastTargets = { targets: new LastLists<SessionRow>(), 'targets-all': new LastLists<SessionRow>() };
const lastStates = new LastLists<StateRow>();

/** What the current server answers, and what the others do: nobody else while only one server is in use. */
export async function askAll<T>(
  path: string,
  form: v.GenericSchema<unknown, T>,
  signal?: AbortSignal,
  check = (answer: Answer) => answer,
) {
  const servers = serversInUse();
  const asked = servers.length < 2 ? [] : fromOtherServers(servers, path, signal);
  const answer = v.parse(form, check(await apiRequest('GET', path, undefined, signal)));
  const others = (await asked).map(({ server, res }): ServerResult<T> => {
    const read = v.safeParse(form, res);
    return { server, res: read.success ? read.output : undefined };
  });
  return { answer, others, current: servers.find(({ current }) => current) };
}

/** The user's conversations on every server in use. */
export async function fetchTargetsAcross(signal?: AbortSignal, history = false): Promise<TargetsList> {
  const path = history ? '/targets?history=all' : '/targets';
  const asked = listsForgotten.get();
  const { answer, others, current } = await askAll(path, targetsList, signal, requireSessionList);
  if (!others.length) return answer;
  for (const { server, res } of others) if (res) void refreshServerInfo(server.base);

  const kind = history ? 'targets-all' : 'targets';
  const cached = others.every(({ res }) => res) ? undefined : await loadCachedTargets();
  const sessions = mergeSessionRows([
    { server: current, rows: answer.sessions },
    ...others.map((result) => lastTargets[kind].take(result, cached?.sessions)),
  ]);
  // Another server may be the current one by now: these threads are none of its own.
  if (listsForgotten.get() !== asked) return { ...answer, sessions };
  const ownRows = answer.sessions.filter(({ frozen }) => !frozen);
  noteHomeListed(
    kind,
    ownRows.map(({ session }) => session),
  );
  learnServers(sessions, current);
  return { ...answer, sessions };
}

/** Adds the phone's own chats to a list that is being read. */
export type AddPhoneChats = (list: Promise<TargetsList>) => Promise<TargetsList>;

let addPhoneChats: AddPhoneChats = (list) => list;

/** The phone side fills this place. */
export const setPhoneChats = (add: AddPhoneChats) => {
  addPhoneChats = add;
};

/** All conversations of the user: those of the servers, and those that the phone itself holds. */
export const fetchTargets = (signal?: AbortSignal, history = false) =>
  addPhoneChats(fetchTargetsAcross(signal, history));

/** How the user's sessions stand, on every server in use. */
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
