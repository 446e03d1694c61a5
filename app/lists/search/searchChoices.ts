import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import * as v from 'valibot';
import { withQuery } from '~/core/api/call';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { readSearchDraft, saveSearchDraft } from '~/core/search/recentSearches';
import { harnessIds } from '~/core/sessions/harnesses';
import { isRecord } from '~/lib/data/records';
import { storedStore } from '~/lib/store';
import { type ThreadFilter, type ThreadShow, threadFilter, threadShowOptions } from '~/lists/model/threadFilter';
import { chosenServer } from '~/sessions/chats/chosenServer';

/** What the search page narrows its hits by. */
export type SearchFilter = Pick<ThreadFilter, 'show' | 'project' | 'harness'>;

export const defaultSearchFilter: SearchFilter = { show: 'all', project: null, harness: null };

const carriedShows: ThreadShow[] = ['live', 'closed', 'archived'];

/** The filter that a search starts with when it comes from the list of threads. */
const searchFilterFrom = ({ show, project, harness }: ThreadFilter): SearchFilter => ({
  show: carriedShows.includes(show) ? show : 'all',
  project,
  harness,
});

const searchSorts = ['newest', 'oldest', 'best', 'thread'] as const;
export const searchSections = ['threads', 'messages', 'docs', 'memory'] as const;
export type SearchSection = (typeof searchSections)[number];

const whoOptions = ['anyone', 'me', 'agent'] as const;
const whenOptions = ['any', 'day', 'week', 'month', 'year'] as const;
const kindOptions = ['all', 'coding', 'rooms'] as const;

/** Which parts of the answer show, and which messages the server looks at. */
export interface SearchNarrow {
  sections: SearchSection[];
  who: (typeof whoOptions)[number];
  when: (typeof whenOptions)[number];
  kind: (typeof kindOptions)[number];
}

export const defaultNarrow: SearchNarrow = { sections: [...searchSections], who: 'anyone', when: 'any', kind: 'all' };

/** Everything that the user chooses on the search page, and that its address holds. */
export interface SearchChoices extends SearchFilter, SearchNarrow {
  query: string;
  /** Search the steps of the agents' work too. */
  tools: boolean;
  sort: (typeof searchSorts)[number];
  server: string | null;
}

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

/** What the device remembers; it fills in what an address leaves out. */
type StoredChoices = Pick<SearchChoices, 'query' | 'sort' | 'sections' | 'server'> & { filter: SearchFilter };

function searchFilterFromAddress(params: URLSearchParams): SearchFilter | undefined {
  if (!['show', 'project', 'agent'].some((name) => params.has(name))) return undefined;
  return {
    show: oneOf(addressShows, params.get('show')) ?? 'all',
    project: params.get('project') || null,
    harness: oneOf(harnessIds, params.get('agent')) ?? null,
  };
}

/** The choices that the query of an address stands for. */
export function choicesFromAddress(search: string, stored: StoredChoices): SearchChoices {
  const params = new URLSearchParams(search);
  const sections = params.get('sections');
  return {
    query: params.get('q') ?? stored.query,
    tools: params.get('tools') === '1',
    ...(searchFilterFromAddress(params) ?? stored.filter),
    sort: oneOf(searchSorts, params.get('sort')) ?? stored.sort,
    sections: sections === null ? stored.sections : knownSections(sections.split(',')),
    who: oneOf(whoOptions, params.get('who')) ?? 'anyone',
    when: oneOf(whenOptions, params.get('when')) ?? 'any',
    kind: oneOf(kindOptions, params.get('kind')) ?? 'all',
    server: params.get('server') ?? stored.server,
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

function storedChoices() {
  const filter = threadFilter.get();
  return { ...searchView.get(), query: readSearchDraft(), filter: searchFilterFrom(filter), server: filter.server };
}

/** Changes when a link opens another search on the page, but not when the page rewrites its own address. */
export function useSearchVisit(): string {
  const { key, state } = useLocation();
  const isOwn = useNavigationType() === 'REPLACE' && isRecord(state) && state.ownSearch === true;
  const [visit, setVisit] = useState(key);
  if (!isOwn && visit !== key) setVisit(key);
  return isOwn ? visit : key;
}

/** The query and the choices: read from the address once, and written back to it at every change. */
export function useSearchChoices() {
  const { search, state } = useLocation();
  const navigate = useNavigate();
  const servers = useServersInUse();
  const [wanted, setWanted] = useState(() => choicesFromAddress(search, storedChoices()));
  const choices = { ...wanted, server: chosenServer(servers, wanted.server) };

  const address = addressOfChoices(choices);
  const writeAddress = useEffectEvent((next: string) => {
    if (next !== search) void navigate({ search: next }, { replace: true, state: { ...state, ownSearch: true } });
  });
  useEffect(() => writeAddress(address), [address]);

  const change = (changes: Partial<SearchChoices>) => {
    const { query, sort = choices.sort, sections = choices.sections } = changes;
    if (query !== undefined) saveSearchDraft(query);
    if (changes.sort || changes.sections) searchView.set({ sort, sections });
    setWanted((last) => ({ ...last, ...changes }));
  };
  return { choices, servers, change };
}
