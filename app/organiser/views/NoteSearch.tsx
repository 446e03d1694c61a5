/*
 * Draws the search over a server's org notes, with its hits as a list below. It holds neither the
 * query nor the switch itself: both arrive in `search`, and each edit puts a new object in the
 * `noteSearch` store, from which the page hands it down again. The trimmed words, the switch and
 * the server identify a load.
 */
import { searchOrg } from '~/core/api/organiser/org';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { OrgConfig } from '~/organiser/note/orgConfig';
import { SearchField } from '~/shell/controls/ListToolsBar';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { ViewList } from './ViewList';
import { type NoteSearchState, noteSearch } from './viewState';

const debounceMs = 250;
const leastLetters = 2;

interface NoteSearchProps {
  search: NoteSearchState;
  server: string;
  config: OrgConfig;
}

/** Finds headings and files by their words. It opens in place of the lists. */
export function NoteSearch({ search, server, config }: NoteSearchProps) {
  const t = useTranslate();
  const { query, all } = search;
  // Spreads the current search first so that `visit` survives. The page ignores a search with
  // another visit, so an edit that lost it would close the search.
  const change = (changes: Partial<NoteSearchState>) => noteSearch.set({ ...search, ...changes });
  useInnerPage(() => noteSearch.set(undefined));

  // Spaces don't count as letters: " a " comes to one, so nothing is searched.
  const words = query.trim();
  const found = useLoad(
    words.length < leastLetters ? null : [words, all, server],
    async (signal) => {
      const { items } = await searchOrg(words, { all, signal, server });
      // Each hit carries the server it came from, which its link needs.
      return items.map((item) => ({ ...item, server }));
    },
    { debounceMs, keepPrevious: 'briefly' },
  );
  const hits = found.data ?? [];
  return (
    <>
      {/* Whoever comes back to the hits wants to read them, without the keyboard over them. */}
      <SearchField
        query={query}
        setQuery={(query) => change({ query })}
        placeholder={t('org.search')}
        autoFocus={!query}
      />
      <Section>
        <SwitchRow label={t('org.agentNotesToo')} checked={all} onChange={(all) => change({ all })} />
      </Section>
      {words.length >= leastLetters && (
        <LoadState of={found} loadingText={t('org.searching')} empty={hits.length === 0 && t('org.nothingInOrg')} />
      )}
      {hits.length > 0 && <ViewList title={t('org.orgNotes')} items={hits} config={config} />}
    </>
  );
}
