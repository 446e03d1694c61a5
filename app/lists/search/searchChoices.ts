import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import * as v from 'valibot';
import { harnessIds } from '~/core/model/harnesses';
import { withQuery } from '~/core/net/call';
import { readSearchDraft, saveSearchDraft } from '~/core/search/recentSearches';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { sameJson } from '~/lib/data/records';
import { storedStore } from '~/lib/store';
import { type ThreadShow, threadShowOptions } from '~/lists/model/threadFilter';
import { chosenServer } from '~/sessions/chats/chosenServer';

const searchSorts = ['newest', 'oldest', 'best', 'thread'] as const;
export const searchSections = ['threads', 'messages', 'docs', 'memory'] as const;
export type SearchSection = (typeof searchSections)[number];

const whoOptions = ['anyone', 'me', 'agent'] as const;
const whenOptions = ['any', 'day', 'week', 'month', 'year'] as const;
const kindOptions = ['all', 'coding', 'rooms'] as const;

const searchEntry = v.object({
  query: v.string(),
  /** Search the steps of the agents' work too. */
  tools: v.boolean(),
  show: v.picklist(threadShowOptions),
  project: v.nullable(v.string()),
  harness: v.nullable(v.picklist(harnessIds)),
  sort: v.picklist(searchSorts),
  sections: v.array(v.picklist(searchSections)),
  who: v.picklist(whoOptions),
  when: v.picklist(whenOptions),
  kind: v.picklist(kindOptions),
  server: v.nullable(v.string()),
  /** The server may read the words as a question and write its own query. */
  translate: v.boolean(),
  /** “More” was pressed until there were this many messages. */
  read: v.number(),
});

/** A whole search, as its history entry keeps it: Back and a reload bring the same one. */
export type SearchEntry = v.InferOutput<typeof searchEntry>;

/** Everything that the user chooses on the search page, and that its address holds. */
export type SearchChoices = Omit<SearchEntry, 'translate' | 'read'>;

/** What the search page narrows its hits by. */
export type SearchFilter = Pick<SearchEntry, 'show' | 'project' | 'harness'>;

/** Which parts of the answer show, and which messages the server looks at. */
export type SearchNarrow = Pick<SearchEntry, 'sections' | 'who' | 'when' | 'kind'>;

export const defaultSearchFilter: SearchFilter = { show: 'all', project: null, harness: null };
export const defaultNarrow: SearchNarrow = { sections: [...searchSections], who: 'anyone', when: 'any', kind: 'all' };

/** The known sections among some ids, in their fixed order. */
export const knownSections = (ids: unknown[]) => searchSections.filter((section) => ids.includes(section));

const searchViewSchema = v.object({
  sort: v.fallback(v.picklist(searchSorts), 'newest'),
  sections: v.fallback(v.pipe(v.array(v.unknown()), v.transform(knownSections)), [...searchSections]),
});

/** The choices that the device remembers between searches. */
const searchView = storedStore('mivora.chat.searchView', searchViewSchema, v.parse(searchViewSchema, {}));

const showsNotInAddress: ThreadShow[] = ['quiet', 'remind', 'viewed', 'drafts', 'sent', 'waiting'];
const addressShows = threadShowOptions.filter((show) => !showsNotInAddress.includes(show));

const oneOf = <T extends string>(options: readonly T[], value: string | null) =>
  options.find((option) => option === value);

/** What a new search begins with, where its link says nothing. */
type Remembered = Pick<SearchChoices, 'query' | 'sort' | 'sections'>;

/** The choices that the query of an address stands for. */
export function choicesFromAddress(search: string, remembered: Remembered): SearchChoices {
  const params = new URLSearchParams(search);
  const sections = params.get('sections');
  return {
    query: params.get('q') ?? remembered.query,
    tools: params.get('tools') === '1',
    show: oneOf(addressShows, params.get('show')) ?? 'all',
    project: params.get('project') || null,
    harness: oneOf(harnessIds, params.get('agent')) ?? null,
    sort: oneOf(searchSorts, params.get('sort')) ?? remembered.sort,
    sections: sections === null ? remembered.sections : knownSections(sections.split(',')),
    who: oneOf(whoOptions, params.get('who')) ?? 'anyone',
    when: oneOf(whenOptions, params.get('when')) ?? 'any',
    kind: oneOf(kindOptions, params.get('kind')) ?? 'all',
    server: params.get('server'),
  };
}

/** The query of the address for some choices. It names only those that differ from their default. */
export function addressOfChoices(choices: SearchChoices): string {
  const { query, tools, show, project, harness, sort, sections, who, when, kind, server } = choices;
  return withQuery('', {
    q: query.trim() || undefined,
    tools: tools && 1,
    show: show !== 'all' && show,
    project,
    agent: harness,
    sort: sort !== 'newest' && sort,
    sections: sections.length < searchSections.length && sections.join(','),
    who: who !== 'anyone' && who,
    when: when !== 'any' && when,
    kind: kind !== 'all' && kind,
    server,
  });
}

const arrival = v.fallback(v.object({ search: v.fallback(v.nullable(searchEntry), null) }), { search: null });

/** Changes when a link opens another search on the page, but not when the page rewrites its own entry. */
export function useSearchVisit(): string {
  const { key, state } = useLocation();
  const isOwn = useNavigationType() === 'REPLACE' && v.parse(arrival, state).search !== null;
  const [visit, setVisit] = useState(key);
  if (!isOwn && visit !== key) setVisit(key);
  return isOwn ? visit : key;
}

/** The search on the page: read from its history entry once, and written back to it at every change. */
export function useSearchChoices() {
  const { search, state } = useLocation();
  const navigate = useNavigate();
  const servers = useServersInUse();
  const [entry, setEntry] = useState<SearchEntry>(
    () =>
      v.parse(arrival, state).search ?? {
        ...choicesFromAddress(search, { ...searchView.get(), query: readSearchDraft() }),
        translate: false,
        read: 0,
      },
  );
  const choices = { ...entry, server: chosenServer(servers, entry.server) };

  const write = useEffectEvent((next: SearchEntry) => {
    if (sameJson(v.parse(arrival, state).search, next)) return;
    void navigate({ search: addressOfChoices(next) }, { replace: true, state: { ...state, search: next } });
  });
  const text = JSON.stringify(choices);
  useEffect(() => write(JSON.parse(text)), [text]);

  /** Another search begins with its first hits. */
  const change = (changes: Partial<SearchEntry>) => {
    const { query, sort = choices.sort, sections = choices.sections } = changes;
    if (query !== undefined) saveSearchDraft(query);
    if (changes.sort || changes.sections) searchView.set({ sort, sections });
    setEntry((last) => ({ ...last, read: 0, ...changes }));
  };
  return { choices, servers, change };
}
