/*
 * Runs the search page: the choices of query, filters, server and sort drive the search, and its
 * answer is narrowed to the hits on show. Changes go through one function that also scrolls the
 * results to the top, except for reading on, which must keep the user's place. An answer can stay
 * on screen while a newer one is under way, so much of the code asks whether what is shown still
 * belongs to the current choices. The visit serves as the screen's key, so a new visit starts with
 * fresh local state.
 */
import { Sparkles } from 'lucide-react';
import { type MouseEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isNative } from '~/core/device/bridge';
import { useAdvancedMode } from '~/core/device/switches';
import { openExternal } from '~/core/native/links';
import { usePageServer } from '~/core/net/pageServer';
import { addRecentSearch, clearRecentSearches, readRecentSearches } from '~/core/search/recentSearches';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { formatItems, type Translate, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { classNames } from '~/lib/dom/classNames';
import { dotted } from '~/lib/text';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { whyMissing } from '~/shell/controls/servers/whyMissing';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { useBoxPlace } from '~/shell/nav/scroll/scrollPlaces';
import { UserChip } from '~/shell/profile/UserChip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Pill } from '~/shell/ui/Pill';
import { HitSections } from './HitSections';
import { SearchBox } from './SearchBox';
import { SearchTools } from './SearchTools';
import {
  defaultNarrow,
  defaultSearchFilter,
  type SearchEntry,
  useSearchChoices,
  useSearchVisit,
} from './searchChoices';
import { filterLabel, searchPills } from './searchLabels';
import { FilterNote, RecentSearches, TranslatedNote } from './searchNotes';
import { type ShownHits, useHitRows, useShownHits } from './shownHits';
import { minQueryLength, useSearch } from './useSearch';
import './search.css';

/** The search page's bar, with a link to the server's own page on search operators. */
function SearchHeader() {
  const label = useTranslate()('search.help');
  const helpPage = `${usePageServer()}/search/help`;
  // In demo mode the link is left out.
  const hasHelpPage = !useDemoMode();
  const openInShell = (event: MouseEvent) => {
    // In a browser the link opens its own new tab. In the native shell that is prevented and the
    // address is handed to `openExternal` instead.
    if (!isNative()) return;
    event.preventDefault();
    void openExternal(helpPage);
  };
  return (
    <header className="bar">
      <Nav current="search" under={<BackButton />} />
      {hasHelpPage && (
        <a
          className="icon"
          href={helpPage}
          target="_blank"
          rel="noreferrer"
          title={label}
          aria-label={label}
          data-testid="search-help"
          onClick={openInShell}
        >
          ?
        </a>
      )}
      <UserChip compact />
    </header>
  );
}

/**
 * The sheet's code is imported separately, so the page doesn't carry it from the start.
 */
const LazyComposeQuerySheet = lazyPart(async () => (await import('./ComposeQuerySheet')).ComposeQuerySheet);

/**
 * Covers threads, messages and documents; hits from memory are not part of the summary.
 */
function hitsSummary(t: Translate, { threads, messages, docs }: ShownHits): string {
  const part = (name: string, hits: { title: string }[]) =>
    hits.length > 0 && `${name}: ${listSummary(hits.map(({ title }) => title))}`;
  // A message hit is named by its thread's title, so two hits in one thread pass the same title
  // twice.
  const messageThreads = messages.map(({ thread }) => thread);
  return joinSummary(
    part(t('search.threads'), threads),
    part(t('search.messages'), messageThreads),
    part(t('search.docs'), docs),
  );
}

function SearchScreen() {
  const t = useTranslate();
  const box = useRef<HTMLInputElement>(null);
  const results = useBoxPlace();
  const isAdvanced = useAdvancedMode();
  const { choices, servers, change: changeChoices } = useSearchChoices();
  /** What is found next begins at the top. */
  const change = (changes: Partial<SearchEntry>) => {
    // The "More" key calls `changeChoices` directly: going through `change` would throw the reader
    // back to the top.
    changeChoices(changes);
    results.current?.scrollTo({ top: 0 });
  };
  // The reader is passed as an initializer, so the stored searches are read once, when the screen
  // mounts.
  const [recent, setRecent] = useState(readRecentSearches);
  /** The words that the compose sheet starts from, while it is open. */
  const [composing, setComposing] = useState<string>();

  const rows = useHitRows(choices);
  /** Else nobody can say yet what the filter hides. */
  const hasRows = choices.show === 'all' || rows.data !== undefined;
  // The choice to search tool steps counts only in advanced mode. Outside it the pill is hidden,
  // and without this condition a choice made earlier would go on working with no way to switch it
  // off here.
  const { shown, isCurrent, underWay, error, retry } = useSearch({ ...choices, tools: choices.tools && isAdvanced });
  const hits = useShownHits(shown, choices);
  const { query, sort } = choices;
  const q = query.trim();
  const translated = shown?.translated;
  // Without any pills the label is left out, so the line doesn't name a filter when none is set.
  const filter = dotted(
    searchPills(t, choices).length > 0 && filterLabel(t, choices),
    servers.find(({ base }) => base === choices.server)?.name,
  );
  usePageContext({
    label: t('search.placeholder'),
    summary: joinSummary(q && `“${q}”`, filter, isCurrent && hits && hitsSummary(t, hits)),
  });

  // Servers that are missing from an answer are reported like an error, although the hits from the
  // others still show.
  const missing = shown?.missing && new Error(formatItems(shown.missing.map((server) => whyMissing(t, server))));
  // An error of the search itself goes before the missing servers. This one element is placed
  // above the hits, or at the end of the messages while the user is reading on, where they will
  // see it.
  const failure = <LoadState of={{ data: null, error: error ?? missing, loading: underWay, reload: retry }} />;
  /** The user has pressed “More”, and doesn’t see the top. */
  const isReadingOn = isCurrent && choices.read > 0 && hits?.messages.length !== 0;
  // Loading more messages doesn't count as searching, as the "More" key shows that itself. Rows
  // that are still loading count only once there is an answer for them to narrow.
  const isSearching = (underWay && !isReadingOn) || (rows.loading && shown !== undefined);

  // Typing turns translation off with each change, so the words are searched as they stand until
  // Enter asks for a translation. Dictated words ask for it at once.
  const setQuery = (text: string, translate = false) => change({ query: text, translate });
  /** For words that the user hasn’t typed: a question that was translated stays one. */
  const replaceQuery = (text: string) => change({ query: text });
  const setTranslate = (translate: boolean) => change({ translate });
  // `addRecentSearch` returns the new list, which keeps the page in step with the storage. Opening
  // a hit remembers the words that found it: the query in the box if the answer is current,
  // otherwise the query of the answer shown.
  const remember = (text: string) => setRecent(addRecentSearch(text));
  // The chosen server stays.
  const clearFilters = () => change({ ...defaultSearchFilter, ...defaultNarrow });
  // Drops the server as well, so that nothing narrows the search any more.
  const searchEverything = () => change({ ...defaultSearchFilter, ...defaultNarrow, server: null });
  const editQuery = (text: string) => {
    setQuery(text);
    box.current?.focus();
  };
  const takeComposed = (text: string) => {
    // The page is inert under the sheet, so that must be gone before the box can take the focus.
    flushSync(() => setComposing(undefined));
    // The composed query counts as typed, so it is searched without translation.
    editQuery(text);
    remember(text);
  };

  return (
    <div className="page search-page">
      <SearchHeader />
      <main>
        <div className="search-controls">
          <SearchTools
            choices={choices}
            answer={shown}
            onChange={change}
            onClearAll={clearFilters}
            box={
              <SearchBox
                inputRef={box}
                query={query}
                onType={setQuery}
                onClear={() => replaceQuery('')}
                onDictate={(words) => setQuery(words, true)}
                onEnter={() => {
                  // Enter is one of the few moments that store a query; plain typing doesn't, or
                  // half-written words would fill the list.
                  remember(query);
                  // Asks for the translation that typing had switched off; the next change to the
                  // text switches it off again.
                  setTranslate(true);
                }}
              />
            }
          />
          <fieldset className="search-filters" aria-label={t('search.filters')}>
            {isAdvanced && (
              <Pill on={choices.tools} onClick={() => change({ tools: !choices.tools })}>
                {t('search.toolSteps')}
              </Pill>
            )}
            <button
              type="button"
              className="pill"
              data-testid="search-compose-open"
              onClick={() => setComposing(query)}
            >
              <Sparkles size="1em" aria-hidden /> {t('search.compose')}
            </button>
          </fieldset>
          <ServerStrip servers={servers} on={choices.server} onChoose={(server) => change({ server })} />
        </div>

        <div
          ref={results}
          className={classNames('search-results', shown && !isCurrent && 'outdated')}
          aria-busy={underWay}
        >
          {translated && (
            <TranslatedNote
              query={translated.to}
              onEdit={() => editQuery(translated.to)}
              onUndo={() => setTranslate(false)}
              onCompose={() => {
                setTranslate(false);
                // The sheet starts from the user's own words as they were before the translation,
                // and not from the translated query.
                setComposing(translated.from);
              }}
            />
          )}
          {!q && (
            <RecentSearches
              queries={recent}
              onPick={replaceQuery}
              onClear={() => {
                clearRecentSearches();
                // Clearing the storage doesn't touch the state, so the list on screen has to be
                // emptied too.
                setRecent([]);
              }}
            />
          )}
          {q && q.length < minQueryLength && <p className="search-note">{t('search.keepTyping')}</p>}
          {!isReadingOn && failure}
          {shown?.indexing && <p className="search-note">{t('search.indexing')}</p>}
          {shown && hits && (
            <>
              {rows.error && <LoadState of={rows} />}
              {hasRows && (!hits.isEmpty || (isCurrent && !underWay)) && (
                <FilterNote hits={hits} q={shown.q} filter={filter} onSearchEverything={searchEverything} />
              )}
              <HitSections
                hits={hits}
                terms={shown.terms}
                byThread={sort === 'thread'}
                onOpen={() => remember(isCurrent ? query : shown.q)}
              >
                {isReadingOn && failure}
                {hits.hasMore && !error && (
                  <Key
                    className="more-hits"
                    waits={underWay}
                    onClick={() => changeChoices({ read: shown.messages.length + 1 })}
                  >
                    {t(underWay ? 'common.loading' : 'search.more')}
                  </Key>
                )}
              </HitSections>
            </>
          )}
          <LoadState
            of={{ data: undefined, error: undefined, loading: isSearching }}
            loadingText={t('search.searching')}
          />
        </div>
      </main>
      {composing !== undefined && (
        <LazyComposeQuerySheet words={composing} onUse={takeComposed} onClose={() => setComposing(undefined)} />
      )}
    </div>
  );
}

/** Searches the threads, messages, documents and memory of every server in use. */
export const SearchPage = () => <SearchScreen key={useSearchVisit()} />;
