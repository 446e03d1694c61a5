import * as v from 'valibot';
import { rowFields } from '~/core/model/sessionRow';
import type { MissingServer } from '~/core/sessions/reads/serverParts';
import { flag, id, idText, list, maybe, number, text, texts } from '~/lib/data/fields';

/** The server that a hit came from, where several were asked. */
const server = maybe(rowFields.server);

/** The matched ranges of a text, as start and end offsets. */
const ranges = list(v.tuple([v.number(), v.number()]));
export type TextRanges = v.InferOutput<typeof ranges>;

const threadHit = v.object({
  session: v.string(),
  ...texts('title', 'project', 'harness', 'recap'),
  live: flag,
  archived: flag,
  at: maybe(v.number()),
  match: v.fallback(v.object({ title: ranges, project: ranges, recap: ranges }), { title: [], project: [], recap: [] }),
  server,
});

const messageHit = v.object({
  session: v.string(),
  message: v.fallback(idText, ''),
  at: number,
  /** "tool" for a step of the agent's work. */
  kind: text,
  role: text,
  snippet: v.fallback(v.object({ text, match: ranges }), { text: '', match: [] }),
  thread: v.fallback(
    v.object({ ...texts('title', 'project', 'harness'), live: maybe(v.boolean()), archived: maybe(v.boolean()) }),
    { title: '', project: '', harness: '' },
  ),
  server,
});

const docHit = v.object({ path: v.string(), ...texts('title', 'project', 'kind', 'snippet'), server });

const memoryHits = v.object({
  available: flag,
  items: list(v.object({ id: maybe(id), text, server })),
  error: maybe(v.string()),
});

/** What was found, with the words to mark in it. */
export const searchAnswer = v.object({
  /** The query that was searched. */
  q: text,
  terms: list(v.string()),
  tools: flag,
  /** The index is still being built, so results may be incomplete. */
  indexing: flag,
  /** The user's own words, and the query that the server made of them. */
  translated: maybe(v.object(texts('from', 'to'))),
  /** Where the next page of messages begins. */
  next: maybe(id),
  total: maybe(v.number()),
  threads: list(threadHit),
  messages: list(messageHit),
  docs: maybe(list(docHit)),
  memory: maybe(memoryHits),
});

export interface SearchAnswer extends v.InferOutput<typeof searchAnswer> {
  /** The servers that have found nothing because they could not be asked. */
  missing?: MissingServer[];
}
export type ThreadHit = v.InferOutput<typeof threadHit>;
export type MessageHit = v.InferOutput<typeof messageHit>;
export type DocHit = v.InferOutput<typeof docHit>;
export type MemoryHits = v.InferOutput<typeof memoryHits>;
