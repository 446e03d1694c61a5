import * as v from 'valibot';
import { get, post, slow, withQuery } from '~/core/net/call';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { type ServerInUse, serversInUse } from '~/core/servers/pairings';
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

/** What one server has found and the caller doesn't have yet. */
interface HitList {
  hits: MessageHit[];
  /** The cursor of its next page; absent when there is none. */
  next?: Id;
}

/** One server's part in a search. */
interface SearchPart extends HitList {
  server: ServerInUse;
  /** What it has answered this time, or why it hasn't. */
  res?: SearchAnswer;
  error?: Error;
}

/** The servers that could not be asked. */
function missingOf(asked: SearchPart[]): SearchAnswer['missing'] {
  const missing = asked.filter(({ server, res, error }) => !res && (error || serverStatus(server.base) === 'offline'));
  return missing.length
    ? missing.map(({ server, error }) => ({ base: server.base, name: server.name, error }))
    : undefined;
}

/** Where each server's search goes on, by its key. All are kept under the combined cursor that callers get. */
const rests = new Map<Id, ReadonlyMap<string, HitList>>();
const keptRests = 20;
let lastCursor = 0;

function keepRest(parts: SearchPart[]): Id | undefined {
  if (parts.every(({ next }) => next === undefined)) return undefined;
  lastCursor += 1;
  rests.set(lastCursor, new Map(parts.map(({ server, hits, next }) => [serverKeyAt(server.base), { hits, next }])));
  rests.delete(lastCursor - keptRests);
  return lastCursor;
}

/** The first of each list, then the second of each, and so on. */
const inTurns = <T>(lists: T[][]): T[] =>
  Array.from({ length: Math.max(0, ...lists.map(({ length }) => length)) }).flatMap((_, turn) =>
    lists.flatMap((entries) => entries.slice(turn, turn + 1)),
  );

/**
 * Merges several servers' hits. By time, the result ends where a server's next page may continue, so that the order does
 * not depend on the length of the pages. What was `given` out before stays.
 */
function orderMessages(lists: HitList[], sort: SearchSort, given: ReadonlySet<MessageHit>): MessageHit[] {
  if (sort === 'best') return inTurns(lists.map(({ hits }) => hits));
  const direction = sort === 'oldest' ? 1 : -1;
  const byTime = (hits: MessageHit[]) => hits.toSorted((one, other) => direction * (one.at - other.at));
  const all = byTime(lists.flatMap(({ hits }) => hits));
  const pageEnds = new Set(lists.map(({ hits, next }) => (next === undefined ? undefined : byTime(hits).at(-1))));
  const end = all.findIndex((hit) => pageEnds.has(hit));
  const lastGiven = all.findLastIndex((hit) => given.has(hit));
  return end < 0 ? all : all.slice(0, Math.max(end, lastGiven) + 1);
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

/** Merges several servers' search results, in server order, except for their messages. */
function mergeSearchResults(results: SearchResult[]): SearchAnswer {
  const marked = <Row extends Marked>(pick: (answer: SearchAnswer) => Row[]) =>
    results.flatMap(({ server, res }) => markRows({ server, rows: pick(res) }));
  const threads = firstOfEach(
    marked((answer) => answer.threads),
    ({ session }) => session,
  );

  const home = results.find(({ server }) => server.current);
  const placed = new Set([...threads, ...(home?.res.messages ?? [])].map(({ session }) => session));
  const strays = firstOfEach(
    marked((answer) => answer.messages).filter(({ session }) => !placed.has(session)),
    ({ session }) => session,
  );
  for (const { session, server } of [...threads, ...strays]) {
    if (server && server.base !== home?.server.base) rememberThreadServer(session, server.base);
  }

  return {
    ...(results[0]?.res ?? v.parse(searchAnswer, {})),
    threads,
    indexing: results.some(({ res }) => res.indexing),
    docs: results.some(({ res }) => res.docs) ? marked(({ docs = [] }) => docs) : undefined,
    memory: mergeMemory(results),
  };
}

/** A server that has so many hits in store isn't asked for more. */
const enoughHits = 30;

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
  const ask = (path: string, server?: string) =>
    get(path, searchAnswer, { ...(options.translate && slow), signal, server });
  if (options.session || servers.length < 2) return ask(searchPath(q, options));

  const chosen = servers.filter(({ base }) => options.server && isSameServer(base, options.server));
  const searched = chosen.length ? chosen : servers;
  const begun = options.next === undefined ? undefined : rests.get(Number(options.next));
  const parts = searched.map((server): SearchPart => ({ server, hits: [], ...begun?.get(serverKeyAt(server.base)) }));
  const asked = parts.filter(({ hits, next }) => !begun || (next !== undefined && hits.length < enoughHits));
  const isFound = ({ res }: SearchPart) => res !== undefined;
  let given: ReadonlySet<MessageHit> = new Set();
  const merged = (): SearchAnswer => {
    const results = asked.flatMap(({ server, res }) => (res ? { server, res } : []));
    const messages = orderMessages(parts, options.sort ?? 'newest', given);
    given = new Set(messages);
    const next = keepRest(parts.map((part) => ({ ...part, hits: part.hits.filter((hit) => !given.has(hit)) })));
    return { ...mergeSearchResults(results), messages, next, missing: missingOf(asked) };
  };
  let isSlow = false;
  const showPart = () => {
    const isWaiting = asked.some(({ res, error }) => !res && !error);
    if (isSlow && isWaiting && asked.some(isFound)) onPart?.(merged());
  };
  const searchOn = async (part: SearchPart) => {
    const { server, hits, next } = part;
    try {
      const res = await ask(searchPath(q, { ...options, next }), server.base);
      Object.assign(part, { res, next: res.next, hits: [...hits, ...markRows({ server, rows: res.messages })] });
    } catch (error) {
      part.error = toError(error);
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
  const answer = merged();
  if (!asked.some(isFound) && !answer.messages.length) await Promise.all(searches);
  return answer;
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
export const composeSearch = (ask: string, tried: SearchTry[], server: string) =>
  post('/search/compose', { ask, tried }, v.object(texts('q', 'note')), { ...slow, server });
