import * as v from 'valibot';
import { refreshServerInfo } from '~/core/api/account/account';
import { apiRequest, requireSessionList } from '~/core/net/request';
import { serverTest } from '~/core/net/routing/byServer';
import { setThreadServer, threadHolders } from '~/core/net/routing/threadServers';
import { serversInUse } from '~/core/servers/pairings';
import { loadCachedStates, loadCachedTargets } from '~/core/sessions/cachedLists';
import { type FetchedList, type SessionStates, sessionStates, type TargetsList, targetsList } from './listAnswers';
import { firstOfEach, type Listed, type Marked, markRows, mergeSessionRows } from './mergeRows';
import { withPhoneChats } from './phoneChats';
import type { ServerPart } from './serverParts';

/** Whether rows are tagged with their server. */
export const hasSeveralServers = () => serversInUse().length > 1;

const listRequest =
  <T>(path: string, schema: v.GenericSchema<unknown, T>) =>
  async (server: string): Promise<T> =>
    v.parse(schema, requireSessionList(await apiRequest('GET', path, undefined, { server })));

/** What each server is asked for. */
export const requests = {
  targets: listRequest('/targets', targetsList),
  olderTargets: listRequest('/targets?history=all', targetsList),
  states: listRequest('/sessions/state', sessionStates),
};

/**
 * Records where the threads of a list live: at the server of each row or, where the rows are not tagged, at the only one.
 * While the server that holds a thread can't say so, no other one gets it.
 */
export function learnServers(rows: Listed[], parts: ServerPart<unknown>[]): void {
  const holderOf = threadHolders();
  const answered = parts.flatMap(({ server, res }) => (res ? server.base : []));
  // The newest come first in a list, and are to be remembered longest.
  for (const { session, server = parts[0]?.server } of [...rows].reverse()) {
    const holder = holderOf(session);
    if (server && (!holder || answered.includes(holder))) setThreadServer(session, server.base);
  }
}

const rowsIn = (answer: object): Partial<Listed>[] => Object.values(answer).filter(Array.isArray).flat();

/**
 * For a server that has not answered yet stands what a merged answer, saved before, has of it. But a thread that another one
 * runs now shows as that says.
 */
export async function withSaved<T extends object>(
  parts: ServerPart<T>[],
  load: () => Promise<T | undefined>,
): Promise<ServerPart<T>[]> {
  const saved = parts.every(({ res }) => res) ? undefined : await load();
  if (!saved) return parts;
  const holderOf = threadHolders();
  const running = parts.flatMap(({ res }) => rowsIn(res ?? {}).filter(({ frozen }) => !frozen));
  const told = new Set(running.map(({ session }) => session));
  const partOf = (base: string) => {
    const isOwn = serverTest(base);
    // Rows name no server if they are older than the second pairing.
    const isHere = ({ session, server }: Partial<Listed>) =>
      session === undefined ? isOwn(server?.base) : !told.has(session) && isOwn(server?.base ?? holderOf(session));
    const lists = Object.entries(saved).map(([name, part]) => [name, Array.isArray(part) ? part.filter(isHere) : part]);
    return Object.fromEntries(lists) as T;
  };
  return parts.map((part) => ({ res: partOf(part.server.base), ...part }));
}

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
 * share its filter.
 */
function mergeFacts(parts: ServerPart<TargetsList>[]): Omit<TargetsList, 'sessions'> {
  const lists = parts.flatMap(({ res }) => res ?? []);
  const all = <Row extends Marked>(rowsOf: (list: TargetsList) => Row[]): Row[] =>
    parts.flatMap(({ server, res }) => (res ? markRows({ server, rows: rowsOf(res) }) : []));
  const merged = <T>(partOf: (list: TargetsList) => Record<string, T>): Record<string, T> =>
    Object.assign({}, ...lists.map(partOf).reverse());
  const links = parts.map(({ server: { base }, res }) => [base, res?.thread_links?.[base] ?? res?.thread_link ?? '']);
  return {
    places: all(({ places }) => places),
    spaces: firstOfEach(
      all(({ spaces }) => spaces),
      ({ id }) => id,
    ),
    project_mail: addMail(lists),
    project_groups: merged((list) => list.project_groups),
    project_checkouts: merged((list) => list.project_checkouts),
    thread_link: links[0]?.[1] ?? '',
    thread_links: Object.fromEntries(links),
    agent_workspaces: lists.some((list) => list.agent_workspaces)
      ? firstOfEach(
          all((list) => list.agent_workspaces ?? []),
          ({ project }) => project,
        )
      : undefined,
  };
}

/** Mail is counted for all servers together, which says nothing of one. */
async function loadSavedTargets(): Promise<TargetsList | undefined> {
  const saved = await loadCachedTargets();
  return saved && { ...saved, project_mail: {} };
}

/** The user's conversations on every server that has answered, and on the phone itself. */
export const mergeTargets = (parts: ServerPart<TargetsList>[]): Promise<FetchedList> =>
  withPhoneChats(mergeServerTargets(parts));

async function mergeServerTargets(parts: ServerPart<TargetsList>[]): Promise<FetchedList> {
  const [own] = parts;
  if (!hasSeveralServers() && own?.res) {
    learnServers(own.res.sessions, parts);
    return { ...own.res, askedAt: () => own.askedAt };
  }
  for (const { server, failures, res } of parts) {
    if (!server.current && res && !failures) void refreshServerInfo(server.base);
  }
  const known = await withSaved(parts, loadSavedTargets);
  const lists = known.map(({ server, res }) => ({ server, rows: res?.sessions ?? [] }));
  const sessions = mergeSessionRows(lists, threadHolders());
  const askedOf = new Map(parts.map(({ server, askedAt }) => [server.base, askedAt]));
  learnServers(sessions, parts);
  // The phone's own chats are read whenever a server has answered.
  const askedLast = Math.max(...askedOf.values());
  return { ...mergeFacts(known), sessions, askedAt: ({ server }) => askedOf.get(server?.base ?? '') ?? askedLast };
}

/** The session states on every server that has answered. */
export async function mergeStates(parts: ServerPart<SessionStates>[]): Promise<SessionStates> {
  const restarts = Object.fromEntries(
    parts.flatMap(({ server, res }) => (res?.restart ? [[server.base, res.restart]] : [])),
  );
  const [own] = parts;
  if (!hasSeveralServers() && own?.res) return { ...own.res, restarts };
  const known = await withSaved(parts, loadCachedStates);
  const holderOf = threadHolders();
  const rowsOf = <Row extends Listed>(from: typeof parts, rows: (states: SessionStates) => Row[]) =>
    mergeSessionRows(
      from.map(({ server, res }) => ({ server, rows: res ? rows(res) : [] })),
      holderOf,
    );
  const counts = rowsOf(parts, ({ unheard = {} }) =>
    Object.entries(unheard).map(([session, count]) => ({ session, count })),
  );
  return {
    sessions: rowsOf(known, ({ sessions }) => sessions),
    unheard: parts.some(({ res }) => res?.unheard)
      ? Object.fromEntries(counts.map(({ session, count }) => [session, count]))
      : undefined,
    restarts,
  };
}
