/*
 * Keeps the search page's query and choices in state and mirrors them to the address. The address
 * is parsed once per mount, with stored values to fall back on; from then on data flows from state
 * to address. Those rewrites carry `ownSearch` in the history state, which is how `useSearchVisit`
 * tells them from a link to another search.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { readSearchDraft, saveSearchDraft } from '~/core/search/recentSearches';
import { isRecord } from '~/lib/data/records';
import { searchFilterFrom } from '~/lists/model/searchFilter';
import { chosenServer } from '~/lists/model/serverChoice';
import { threadFilter } from '~/lists/model/threadFilter';
import { addressOfChoices, choicesFromAddress, type SearchChoices, searchView } from './searchChoices';

function storedChoices() {
  const filter = threadFilter.get();
  return { ...searchView.get(), query: readSearchDraft(), filter: searchFilterFrom(filter), server: filter.server };
}

/** Changes when a link opens another search on the page, but not when the page rewrites its own address. */
export function useSearchVisit(): string {
  const { key, state } = useLocation();
  const isOwn = useNavigationType() === 'REPLACE' && isRecord(state) && state.ownSearch === true;
  const [visit, setVisit] = useState(key);
  // A replacing navigation gets a new key too, so the key of the last real visit is kept and
  // returned during the page's own rewrites.
  if (!isOwn && visit !== key) setVisit(key);
  return isOwn ? visit : key;
}

/** The query and the choices: read from the address once, and written back to it at every change. */
export function useSearchChoices() {
  const { search, state } = useLocation();
  const navigate = useNavigate();
  const servers = useServersInUse();
  const [wanted, setWanted] = useState(() => choicesFromAddress(search, storedChoices()));
  // State keeps the server as it was asked for, and each render resolves it against the servers in
  // use.
  const choices = { ...wanted, server: chosenServer(servers, wanted.server) };

  const address = addressOfChoices(choices);
  const writeAddress = useEffectEvent((next: string) => {
    // The comparison spares a navigation when the address already says the same. Spreading `state`
    // keeps what else the history entry holds.
    if (next !== search) void navigate({ search: next }, { replace: true, state: { ...state, ownSearch: true } });
  });
  useEffect(() => writeAddress(address), [address]);

  const change = (changes: Partial<SearchChoices>) => {
    const { query, sort = choices.sort, sections = choices.sections } = changes;
    if (query !== undefined) saveSearchDraft(query);
    // Both values are stored together, the unchanged one taken from the current choices. An empty
    // `sections` list is truthy, so it is stored as well.
    if (changes.sort || changes.sections) searchView.set({ sort, sections });
    setWanted((last) => ({ ...last, ...changes }));
  };
  return { choices, servers, change };
}
