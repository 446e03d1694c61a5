/*
 * Searches threads and their messages in one pass per request and keeps nothing between requests.
 * The query is parsed once, and the same terms then test the messages and the threads, mark the
 * matches and score the hits. All message hits are collected and sorted before the page is cut, so
 * `total` counts them all, while snippets are made just for the page. Threads that match by title,
 * project or recap come in a list of their own, with the first page.
 */
import { isRecord } from '~/lib/data/records';
import { searchFold } from '~/lib/text';
import { matchRanges } from '../../../../app/core/search/matchWords';
import type { Json } from '../../http/answers';
import { get } from '../../http/route';
import type { SampleMessage, SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { keywordsOf } from '../../samples/keywords';
import { defineSubject } from '../../subject';

const defaultLimit = 30;
const snippetLead = 50;
const snippetLength = 180;

interface Query {
  /** Words and quoted phrases that must all occur. */
  terms: string[];
  /** Those written with a leading minus, which must not. */
  excluded: string[];
}

/**
 * For example, `tide -draft "low water"` gives the terms `tide` and `low water` and excludes
 * `draft`. A minus also works before a quoted phrase. A minus inside a word belongs to the word,
 * and one standing alone is a term.
 */
function parseQuery(q: string): Query {
  const tokens = [...q.matchAll(/(-?)(?:"([^"]+)"|(\S+))/g)].map(([, minus, phrase, word = '']) => ({
    minus,
    text: phrase ?? word,
  }));
  const texts = (excluded: boolean) =>
    tokens.filter(({ minus }) => Boolean(minus) === excluded).map(({ text }) => text);
  return { terms: texts(false), excluded: texts(true) };
}

/**
 * A term may occur inside a longer word, so `tide` finds `tides`. Without a term nothing matches,
 * so an empty query, or one of exclusions alone, finds nothing.
 */
function matches(text: string, { terms, excluded }: Query): boolean {
  const folded = searchFold(text);
  const occurs = (term: string) => folded.includes(searchFold(term));
  return terms.length > 0 && terms.every(occurs) && !excluded.some(occurs);
}

function snippetOf(whole: string, terms: string[]) {
  const line = whole.replace(/\s+/g, ' ').trim();
  const first = matchRanges(line, terms)[0]?.[0] ?? 0;
  // Starts at a word some 50 characters before the first match: for a match at 200 it takes the
  // last space at or before 150 and begins just after it. If there is no such space, -1 + 1 gives
  // the start of the line.
  const start = first > snippetLead ? line.lastIndexOf(' ', first - snippetLead) + 1 : 0;
  const end = start + snippetLength;
  const text = `${start ? '…' : ''}${line.slice(start, end)}${end < line.length ? '…' : ''}`;
  // The ranges are found again in the cut text, because the cut and the leading ellipsis shift the
  // positions.
  return { text, match: matchRanges(text, terms) };
}

const textOf = (...values: unknown[]) => values.filter((value) => typeof value === 'string').join(' ');

/** What can be found of a message: its words and, if asked for, each step of the agent's work. */
function searchableTexts({ parts }: SampleMessage, tools: boolean) {
  // The text parts are joined, so the terms may be spread over them. A tool step is tested by
  // itself and must hold them all, and one message can give several hits.
  const words = textOf(...parts.filter(({ type }) => type === 'text').map(({ text }) => text));
  const steps = parts.filter(({ type }) => tools && type === 'tool');
  return [
    { kind: 'text', text: words },
    ...steps.map((step) => ({ kind: 'tool', text: textOf(step.title, step.input_summary, step.result_summary) })),
  ];
}

function messageHits({ row, messages }: SampleThread, query: Query, params: URLSearchParams) {
  // A missing or unknown `who` gives undefined, which lets every role through. In the same way a
  // missing `since` becomes 0.
  const role = { me: 'user', agent: 'assistant' }[params.get('who') ?? ''];
  const since = Number(params.get('since'));
  const thread = { title: row.title, project: row.project, harness: row.harness };
  return messages
    .filter((one) => one.at >= since && (!role || one.role === role))
    .flatMap((one) =>
      searchableTexts(one, params.has('tools'))
        .filter(({ text }) => matches(text, query))
        .map(({ kind, text }) => ({
          session: row.session,
          message: one.id,
          at: one.at,
          role: one.role,
          kind,
          text,
          thread,
        })),
    );
}

/**
 * Title, project and recap are tested as one text, so each may hold a part of the query, but the
 * ranges are worked out for each field by itself.
 */
function threadHit({ row }: SampleThread, query: Query): Json[] {
  const { session, title, harness, live, archived, at } = row;
  const project = textOf(row.project);
  const recap = textOf(isRecord(row.recap) && row.recap.text);
  if (!matches(textOf(title, project, recap), query)) return [];
  const ranges = (text: string) => matchRanges(text, query.terms);
  const match = { title: ranges(title), project: ranges(project), recap: ranges(recap) };
  return [{ session, title, project, harness, recap, live, archived, at, match }];
}

/**
 * With `rooms=only` just the Matrix rooms remain, any other value leaves them out, and without the
 * parameter both sorts are searched. Sealed threads are skipped in each case.
 */
function searchedThreads(server: StandIn, params: URLSearchParams): SampleThread[] {
  const session = params.get('session');
  const rooms = params.get('rooms');
  return server.listedThreads.filter(
    ({ row, sealed }) =>
      !sealed && (!session || row.session === session) && (!rooms || (row.harness === 'matrix') === (rooms === 'only')),
  );
}

function searchAll(server: StandIn, params: URLSearchParams): Json {
  const words = params.get('q') ?? '';
  const isQuestion = params.has('translate') && /^(what|when|where|how) /i.test(words);
  const q = isQuestion ? keywordsOf(words).join(' ') : words;
  const query = parseQuery(q);
  // This sorts the new array from the filter, so the server's own list keeps its order.
  const threads = searchedThreads(server, params).sort((one, other) => other.row.at - one.row.at);
  const hits = threads.flatMap((thread) => messageHits(thread, query, params)).sort((one, other) => other.at - one.at);
  const score = ({ text }: { text: string }) => matchRanges(text, query.terms).length;
  // Reversing gives the oldest first because both lists were sorted from the newest just above.
  if (params.get('sort') === 'oldest') for (const list of [hits, threads]) list.reverse();
  // The sort is stable, so hits with equally many matches stay in order from the newest. The
  // threads are not scored.
  if (params.get('sort') === 'best') hits.sort((one, other) => score(other) - score(one));

  // Cursors are opaque to the app, so here each is simply an offset.
  const start = Number(params.get('before') ?? params.get('after') ?? params.get('offset'));
  // With 70 hits and the default limit, `next` is 30, then 60, then null. Without a cursor the
  // start is 0, since `Number(null)` is 0.
  const end = start + Number(params.get('limit') ?? defaultLimit);
  const since = Number(params.get('since'));
  // Left empty on later pages, so that the threads don't come twice, and for a search within one
  // session.
  const listed = start || params.has('session') ? [] : threads.filter(({ row }) => row.at >= since);
  return {
    q,
    translated: isQuestion ? { from: words, to: q } : undefined,
    terms: query.terms,
    tools: params.has('tools'),
    indexing: false,
    total: hits.length,
    next: end < hits.length ? end : null,
    threads: listed.flatMap((thread) => threadHit(thread, query)),
    messages: hits.slice(start, end).map(({ text, ...hit }) => ({ ...hit, snippet: snippetOf(text, query.terms) })),
  };
}

/** Searches the threads and their messages. Other subjects can add `docs` and `memory` with `addsFields`. */
export const search = defineSubject({
  routes: (_, server) => [get('/search', ({ query }) => searchAll(server, query))],
});
