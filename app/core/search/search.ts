import * as v from 'valibot';
import { post, withQuery } from '~/core/api/call';
import { apiRequest } from '~/core/net/request';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { firstOfEach, type Marked, markRows } from '~/core/sessions/reads/mergeRows';
import { toError } from '~/lib/async/toError';
import { type Id, texts } from '~/lib/data/fields';
import { sleep } from '~/lib/time';
import { type MessageHit, type SearchAnswer, searchAnswer } from './searchAnswer';

type SearchSort = 'newest' | 'oldest' | 'best';

interface SearchOptions {
  sort?: SearchSort;
  /** Search the steps of the agents' work too. */
  tools?: boolean;
  /** The `next` of the answer before. */
  next?: Id;
  since?: number | string;
  who?: string;
  rooms?: string;
  /** False leaves out what the agents remember. */
  memory?: boolean;
  /** Search this thread alone. */
  session?: string;
  limit?: number;
  /** Let the server make a query of the user's words. */
  translate?: boolean;
  /** Search this server alone. */
  server?: string;
}

const cursorKeys = { newest: 'before', oldest: 'after', best: 'offset' };

function searchPath(q: string, { sort = 'newest', tools, next, memory, translate, ...options }: SearchOptions): string {
  const { since, who, rooms, session, limit } = options;
  return withQuery('/search', {
    q,
    tools: tools && 1,
    sort: sort !== 'newest' && sort,
    [cursorKeys[sort]]: next,
    since,
    who,
    rooms,
    memory: memory === false && 0,
    session,
    limit,
    translate: translate && 1,
  });
}

/** The next-page cursor of each server, by its key. All are kept under the combined cursor that callers get. */
const cursors = new Map<Id, Map<string, Id>>();
const keptCursors = 20;
let lastCursor = 0;

function keepCursors(next: Map<string, Id>): Id | undefined {
  if (!next.size) return undefined;
  lastCursor += 1;
  cursors.set(lastCursor, next);
  cursors.delete(lastCursor - keptCursors);
  return lastCursor;
}

/** The first of each list, then the second of each, and so on. */
const inTurns = <T>(lists: T[][]): T[] =>
  Array.from({ length: Math.max(0, ...lists.map(({ length }) => length)) }).flatMap((_, turn) =>
    lists.flatMap((entries) => entries.slice(turn, turn + 1)),
  );

function orderMessages(lists: MessageHit[][], sort: SearchSort): MessageHit[] {
  if (sort === 'best') return inTurns(lists);
  const direction = sort === 'oldest' ? 1 : -1;
  return lists.flat().sort((one, other) => direction * (one.at - other.at));
}

interface SearchResult {
  server: ServerInUse;
  res: SearchAnswer;
}

function mergeMemory(results: SearchResult[]): SearchAnswer['memory'] {
  const answers = results.flatMap(({ server, res: { memory } }) => (memory ? [{ server, memory }] : []));
  if (!answers.length) return undefined;
  const able = answers.filter(({ memory }) => memory.available);
  return {
    available: able.length > 0,
    items: able.flatMap(({ server, memory }) => markRows({ server, rows: memory.items })),
    error: able.map(({ memory }) => memory.error).find(Boolean),
  };
}

/** Merges several servers' search results, in server order. `unread`: the cursors of those that have failed. */
function mergeSearchResults(results: SearchResult[], sort: SearchSort, unread: Map<string, Id>): SearchAnswer {
  const marked = <Row extends Marked>(pick: (answer: SearchAnswer) => Row[]) =>
    results.map(({ server, res }) => markRows({ server, rows: pick(res) }));
  const threads = firstOfEach(marked((answer) => answer.threads).flat(), ({ session }) => session);
  const messages = marked((answer) => answer.messages);

  const home = results.find(({ server }) => server.current);
  const placed = new Set([...threads, ...(home?.res.messages ?? [])].map(({ session }) => session));
  const strays = firstOfEach(
    messages.flat().filter(({ session }) => !placed.has(session)),
    ({ session }) => session,
  );
  for (const { session, server } of [...threads, ...strays]) {
    if (server && server.base !== home?.server.base) rememberThreadServer(session, server.base);
  }

  const next = new Map(unread);
  for (const { server, res } of results) if (res.next !== undefined) next.set(serverKeyAt(server.base), res.next);
  return {
    ...(results[0]?.res ?? v.parse(searchAnswer, {})),
    threads,
    messages: orderMessages(messages, sort),
    next: keepCursors(next),
    indexing: results.some(({ res }) => res.indexing),
    docs: results.some(({ res }) => res.docs) ? marked(({ docs = [] }) => docs).flat() : undefined,
    memory: mergeMemory(results),
  };
}

/** A server that takes longer is not waited for before the first hits show. */
const firstHitsMs = 1_000;

/**
 * Finds threads, messages, documents and memories, on every server in use unless the options name one. While some are
 * slow, `onPart` gets what the others have found.
 */
export async function fetchSearch(
  q: string,
  options: SearchOptions = {},
  signal?: AbortSignal,
  onPart?: (part: SearchAnswer) => void,
): Promise<SearchAnswer> {
  const servers = serversInUse();
  const ask = (path: string, at?: string) => apiRequest('GET', path, undefined, { signal, at, answer: searchAnswer });
  if (options.session || servers.length < 2) return ask(searchPath(q, options));

  const chosen = servers.filter(({ base }) => options.server && isSameServer(base, options.server));
  const begun = options.next === undefined ? undefined : cursors.get(Number(options.next));
  const asked = (chosen.length ? chosen : servers).filter(({ base }) => !begun || begun.has(serverKeyAt(base)));
  const found = new Map<ServerInUse, SearchAnswer>();
  const errors = new Map<ServerInUse, Error>();
  const unread = new Map<string, Id>();
  const merged = () =>
    mergeSearchResults(
      asked.flatMap((server) => {
        const res = found.get(server);
        return res ? { server, res } : [];
      }),
      options.sort ?? 'newest',
      unread,
    );
  let isSlow = false;
  const missing = () => {
    const isGone = (server: ServerInUse) => errors.has(server) || serverStatus(server.base) === 'offline';
    const gone = asked.filter((server) => !found.has(server) && isGone(server));
    return gone.length
      ? gone.map((server) => ({ base: server.base, name: server.name, error: errors.get(server) }))
      : undefined;
  };
  const showPart = () => {
    const isWaiting = found.size + errors.size < asked.length;
    if (isSlow && isWaiting && found.size) onPart?.({ ...merged(), missing: missing() });
  };
  const searchOn = async (server: ServerInUse) => {
    const key = serverKeyAt(server.base);
    const next = begun?.get(key);
    const path = searchPath(q, { ...options, next });
    try {
      found.set(server, await ask(path, server.base));
    } catch (error) {
      errors.set(server, toError(error));
      if (next !== undefined) unread.set(key, next);
      throw error;
    } finally {
      showPart();
    }
  };

  const searches = asked.map(searchOn);
  await Promise.race([Promise.allSettled(searches), sleep(firstHitsMs, signal)]);
  isSlow = true;
  showPart();
  await Promise.allSettled(searches);
  if (!found.size) await Promise.all(searches);
  return { ...merged(), missing: missing() };
}

/** An earlier query, and how the user wants it changed. */
export interface SearchTry {
  q: string;
  note: string;
}

/**
 * Asks a server's assistant to write a search query from a description. 503 or the code "no_model" means there is no
 * assistant.
 */
export const composeSearch = (ask: string, tried: SearchTry[], at: string) =>
  post('/search/compose', { ask, tried }, v.object(texts('q', 'note')), { at });
