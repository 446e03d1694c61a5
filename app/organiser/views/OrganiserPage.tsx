/*
 * Puts together the organiser page: the chosen list of one server, its tools, or the search in
 * their place. The address names the view, the `viewChoices` store says which kinds show and in
 * what order, and `useOrgView` loads the entries. These are narrowed in steps, from loaded to
 * `listed` to `shown`, and the later steps also decide which message stands in for an empty list.
 * The agenda draws headings alone, while other lists draw files too.
 */
import { Search, X } from 'lucide-react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { isOrgHeading } from '~/core/api/organiser/org';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { MarkDoneToast } from '~/organiser/agenda/AgendaItem';
import { agendaView } from '~/organiser/agenda/orgLists';
import { openItems, splitAgenda, useOrgView } from '~/organiser/agenda/useAgenda';
import { CaptureBox } from '~/organiser/capture/CaptureBox';
import { useOrgConfig } from '~/organiser/note/orgConfig';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { ServiceNote } from '~/shell/controls/servers/ServiceNote';
import { Nav } from '~/shell/nav/Nav';
import { scrollPageToTop } from '~/shell/nav/scroll/scrollPlaces';
import { UserChip } from '~/shell/profile/UserChip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { PageDock } from '~/shell/ui/page/PageDock';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { NoteSearch } from './NoteSearch';
import { AgendaDays, ViewList } from './ViewList';
import { useViews, ViewStrip } from './ViewStrip';
import { ViewTools } from './ViewTools';
import { shownItems, sortedItems } from './viewRules';
import { noteSearch, viewChoices } from './viewState';
import './organiser.css';

/** The view that the address names, and how to choose another one. Back then leaves the page. */
function useChosenView() {
  const [query] = useSearchParams();
  const { state } = useLocation();
  const navigate = useNavigate();
  const choose = (view: string) => {
    scrollPageToTop();
    // The agenda is the view without a query, so '.' is enough to reach it. `state` is passed on
    // because a navigation without it would drop what the history entry held.
    navigate(view === agendaView ? '.' : `?${new URLSearchParams({ view })}`, { replace: true, state });
  };
  return [query.get('view') || agendaView, choose] as const;
}

/** All notes and tasks: the agenda day by day, the inbox, and the server's other lists. */
export function OrganiserPage() {
  const t = useTranslate();
  const [view, choose] = useChosenView();
  const { show, sort } = useStore(viewChoices);
  const { key: visit } = useLocation();
  // A search begun on another visit reads as closed here, though it stays in the store. Going Back
  // restores the location key of that visit, and with it the search.
  const search = useStore(noteSearch, (open) => (open?.visit === visit ? open : undefined));
  const withDone = show.includes('done');
  const { offered, server, items, today, error, loading, reload, marking } = useOrgView(view, withDone);
  const config = useOrgConfig(offered ? server : null);
  const views = useViews(config);

  const isAgenda = view === agendaView;
  // Done entries leave before anything is counted, so that a list with nothing but done ones
  // counts as empty and not as hidden. The server may still list a task that was just ticked off.
  const listed = withDone ? (items ?? []) : openItems(items ?? [], config);
  const shown = shownItems(listed, show, config);
  const headings = shown.filter(isOrgHeading);
  const { due } = splitAgenda(headings, today);
  // A view that the address names but the config doesn't is labelled with its bare name.
  const label = views.find(({ name }) => name === view)?.label ?? view;
  const titles = (isAgenda ? due : shown).map(({ title }) => title);
  usePageContext({ label: t('org.organiser'), summary: joinSummary(label, listSummary(titles)), server });

  // Counted before the hidden kinds are left out, to tell "nothing here" from "all hidden". With
  // waiting tasks hidden, a single WAITING task due today makes this true while `shown` is empty,
  // so the page says that all is hidden. If a later NEXT task shows as well, it gives no message.
  const hasAny = (isAgenda ? splitAgenda(listed.filter(isOrgHeading), today).due : listed).length > 0;
  const emptyText = isAgenda ? t('home.nothingDue') : t('org.nothingHere');
  const list = { config, onDone: marking.markDone };
  // A new search takes the key of this visit, without which the selector above would not see it as
  // open.
  const toggleSearch = () => noteSearch.set(search ? undefined : { visit, query: '', all: false });
  const searchLabel = t(search ? 'org.closeSearch' : 'org.search');
  const SearchIcon = search ? X : Search;
  return (
    <div className="page organiser-page">
      <header className="bar">
        <Nav current="organiser" />
        {offered && (
          <Key look="icon" data-sure aria-label={searchLabel} title={searchLabel} onClick={toggleSearch}>
            <SearchIcon size="1.1em" aria-hidden />
          </Key>
        )}
        <UserChip compact />
      </header>
      <main className="settings">
        <ServiceNote id="organiser" />
        {offered && search && <NoteSearch search={search} server={server} config={config} />}
        {!offered && <p className="page-note">{t('org.notSetUp')}</p>}
        {offered && !search && (
          <>
            <ViewStrip views={views} view={view} onChoose={choose} />
            <ViewTools items={isAgenda ? undefined : (items ?? [])} />
            <LoadState
              of={{ data: items, error, loading, reload }}
              empty={hasAny ? shown.length === 0 && t('org.allHidden') : emptyText}
            />
            {isAgenda && <AgendaDays items={headings} today={today} {...list} />}
            {!isAgenda && shown.length > 0 && <ViewList items={sortedItems(shown, sort)} {...list} />}
          </>
        )}
        <MarkDoneToast of={marking} floating />
      </main>
      <PageDock>
        <LazySpeechControls />
        {offered && !search && <CaptureBox onCaptured={reload} />}
      </PageDock>
    </div>
  );
}
