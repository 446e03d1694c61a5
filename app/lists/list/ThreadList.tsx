/*
 * Puts the list screen together from one useListData result, which the header, controls, feeds and
 * foot all read. The rows are split into sections, the folds are applied, and the resulting
 * entries go to ListLines, while ListEnd explains what is absent. One ListActions object carries
 * the selection, the sheets and the toast, so that a change begun in a row can be reported in the
 * dock. Ticking rows swaps the header for the selection bar.
 */
import { useEffect, useState } from 'react';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { askPhoneBridgesAccess } from '~/core/phone/companion/state';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { useSessionStates, useStatesKnown } from '~/core/sessions/reads/states';
import { useUnheardStream } from '~/core/sessions/reads/unheard';
import { refreshAfterChange } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { type ListMode, listSettings } from '~/lists/model/listView';
import { listSummaryText } from '~/lists/model/viewLabels';
import { listEntries, mergesPeople } from '~/sessions/chats/arrangeList';
import { useOpenMarksPolling } from '~/sessions/openMarks';
import { usePageContext } from '~/shell/ask/pageInView';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { useContentPending } from '~/shell/start/firstContent';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { PageDock } from '~/shell/ui/page/PageDock';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { ListSheets, ListToast, SelectBar } from './actions/actionParts';
import { ListActions } from './actions/ListActions';
import { BridgeBanners } from './BridgeBanners';
import { KindsStrip } from './controls/ChatsStrips';
import { ListControls } from './controls/ListControls';
import { ListEnd } from './ListEnd';
import { ListLines } from './ListLines';
import { NewChatKey, NewTextKey } from './NewChatKey';
import { RefreshKey } from './RefreshKey';
import { useRowWarmUp } from './rowWarmUp';
import { SavedDrafts } from './SavedDrafts';
import { useFolds } from './useFolds';
import { type ListData, useArrival, useLeftOut, useListData, useSections, useUnlistedNews } from './useListData';
import './threadList.css';

/**
 * The module is imported only once this part is rendered, which happens in the 'queued' show
 * alone.
 */
const LazyQueuedReasons = lazyPart(async () => (await import('~/sessions/runSlots')).QueuedReasons);

function ListHeader({ data }: { data: ListData }) {
  const { view, serverRows, spaces, projectMail, loading, stale, reload } = data;
  // False in the other modes, so that Nav gets no strip there.
  const strip = view.mode === 'chats' && (
    <KindsStrip view={view} rows={serverRows} spaces={spaces} mail={projectMail} />
  );
  return (
    <header className="bar">
      <Nav current={view.mode} strip={strip} />
      <RefreshKey loading={loading} stale={stale} onClick={reload} />
      <UserChip compact />
    </header>
  );
}

/** Keeps the marks on the rows up to date, and prepares what the user may open next. */
function useListFeeds({ view: { mode }, sessions, error, loading, stale }: ListData): void {
  // The stream is off in demo mode. The hook is still called, as hooks must run in the same order
  // on every render.
  useUnheardStream(!useDemoMode());
  useOpenMarksPolling();
  // Warming up waits for rows that are current: not while loading, not from an earlier visit, and
  // not after an error.
  useRowWarmUp(sessions, !stale && !loading && !error);
  // The lists with people in them can also include chats from the phone's own apps.
  useEffect(() => void (mode !== 'threads' && askPhoneBridgesAccess()), [mode]);
}

/** The list screen: agent threads, chats with people, or both. */
export function ThreadList({ mode }: { mode: ListMode }) {
  const t = useTranslate();
  const data = useListData(mode);
  const { view, allRows, rows, shownServers, newChat, error, loading, reload } = data;
  const states = useSessionStates();
  const query = useStore(listSettings[mode].query);
  const begin = useLateFailure();
  // Made once by the initializer and kept for the life of the screen. A new object on each render
  // would lose the ticked rows and any open sheet.
  const [actions] = useState(() => new ListActions(refreshAfterChange, begin));
  const ticked = useStore(actions.selection);
  // The order matters from here on: the folds need the size of the main section, and the entries
  // need both the sections and the folds.
  const sections = useSections(data, query, states);
  const folds = useFolds(query, sections.main.count === 0);
  const entries = listEntries(sections, view, states, folds);
  const leftOut = useLeftOut(data, query, sections);

  // Not the same as isEmpty below. Twenty rows that the filters all hide make this false and
  // isEmpty true; the first tells of the data, the second of what is drawn.
  const hasNoRows = allRows.length === 0;
  const isEmpty = !entries.length;

  useArrival(mode);
  useListFeeds(data);
  useUnlistedNews(states, data);
  // An error ends both kinds of waiting, so a failed load does not hold the screen back.
  // useStatesKnown stands before the test of error because && would otherwise skip the hook after
  // a failure and change the order of hooks.
  useContentPending({ missing: !error && loading && hasNoRows, outdated: !useStatesKnown() && !error });
  // Folder and server are those that a new chat from this list would get, so both ways of starting
  // agree.
  usePageContext({
    label: t(`nav.${mode}`),
    summary: listSummaryText(view, query, sections, entries, t),
    folder: newChat.folder,
    server: newChat.server,
  });

  // While the list is empty and loading, only the loading line shows, since the reason for having
  // no rows is not known yet. If there are no rows and the load failed, the error notice with its
  // retry key says it all and ListEnd stays away. With old rows and an error, both the notice and
  // the rows are shown. In the messages mode the key for a new text appears once some row has a
  // contact; the other modes get the key for a new chat.
  return (
    <div className="page list-page">
      {ticked ? (
        <SelectBar
          actions={actions}
          ticked={ticked}
          entries={entries}
          people={sections.people}
          merged={mergesPeople(view)}
        />
      ) : (
        <ListHeader data={data} />
      )}
      <main>
        <ListControls data={data} />
        <div className="list-notices">
          <SortedKeys order={error}>
            {error && (
              <div className="list-error load-failed">
                <Note failed>{error}</Note>
                <Key busy={loading} onClick={reload}>
                  {t('common.retry')}
                </Key>
              </div>
            )}
          </SortedKeys>
          {mode !== 'threads' && <BridgeBanners />}
          {view.show === 'queued' && <LazyQueuedReasons servers={shownServers} />}
          {view.show === 'drafts' &&
            shownServers.map((server) => (
              <SavedDrafts
                key={serverKeyAt(server.base)}
                server={server}
                begin={(action, thing) => actions.begin(action, thing)}
              />
            ))}
        </div>
        {isEmpty && loading && (
          <p className="list-empty" role="status">
            {t('common.loading')}
          </p>
        )}
        {entries.length > 0 && (
          <ListLines
            entries={entries}
            view={view}
            states={states}
            people={sections.people}
            actions={actions}
            folds={folds}
          />
        )}
        {!(isEmpty && loading) && !(hasNoRows && error) && (
          <ListEnd data={data} query={query} leftOut={leftOut} empty={isEmpty} />
        )}
      </main>
      <ListSheets actions={actions} />
      <PageDock>
        {mode !== 'messages' && <NewChatKey to={newChat.path} />}
        {mode === 'messages' && rows.some(({ contact }) => contact) && <NewTextKey />}
        <ListToast actions={actions} />
        <LazySpeechControls />
      </PageDock>
    </div>
  );
}
