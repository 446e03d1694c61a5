/*
 * Adds matching documents and memory notes to the answer of `/search`, serves the help on its
 * syntax, and composes a query from a request in plain words. Documents and notes are matched by
 * the keywords of the query, so the quotes and minus signs that search.ts parses are not treated
 * here as phrases or exclusions.
 */
import { isRecord } from '~/lib/data/records';
import { searchFold } from '~/lib/text';
import { Bytes, HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { keywordsOf } from '../../samples/keywords';
import { defineSubject } from '../../subject';

const help = `All words must occur.
"Words in quotes" must occur together.
A word after a minus, like -draft, must not occur.
`;

const emptyState = () => ({
  docs: [] as (Json & { title: string; snippet: string })[],
  /** Undefined for a server without a memory store. */
  memory: undefined as string[] | undefined,
  hasAssistant: true,
});

/** What a search finds beside threads and messages, and the assistant that writes queries. */
export const searchExtras = defineSubject({
  state: emptyState,
  routes: (state) => [
    get(
      '/search',
      ({ query }) => {
        const words = keywordsOf(query.get('q') ?? '').map(searchFold);
        // The check of the length is needed because `every` is true for an empty list, and a query
        // without keywords would then match everything.
        const matches = (text: string) => words.length > 0 && words.every((word) => searchFold(text).includes(word));
        // With `memory=0` the answer looks like that of a server without a store: not available,
        // and no items. An empty array still counts as available.
        const memory = query.get('memory') === '0' ? undefined : state.memory;
        return {
          docs: state.docs.filter(({ title, snippet }) => matches(`${title} ${snippet}`)),
          memory: { available: Boolean(memory), items: memory?.filter(matches).map((text) => ({ text })) ?? [] },
        };
      },
      { addsFields: true },
    ),
    get('/search/help', () => new Bytes(Buffer.from(help), 'text/plain'), { public: true }),
    post('/search/compose', ({ body: { ask, tried } }) => {
      if (!state.hasAssistant) throw new HttpError(503, 'no assistant', { code: 'no_model' });
      // Entries of `tried` that aren't records are ignored, and anything but an array counts as no
      // notes.
      const notes = Array.isArray(tried) ? tried.filter(isRecord).map(({ note }) => note) : [];
      const q = keywordsOf([ask, ...notes].join(' ')).join(' ');
      return { q, note: notes.length ? 'Added the words of your note.' : '' };
    }),
  ],
  samples(state) {
    state.docs = [
      {
        path: '/home/ada/harbour/docs/tide-tables.md',
        title: 'How the tide tables are made',
        project: 'harbour',
        kind: 'guide',
        snippet: 'Each harbour has one file. The gauge readings correct the predicted tide twice a day.',
      },
    ];
    state.memory = [
      'Ada wants tide times in the harbour’s local time, never in UTC.',
      'The gauge in Ostend reads 4 cm high; the harbour office knows.',
    ];
  },
});
