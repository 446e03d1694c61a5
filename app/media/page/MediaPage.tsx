/*
 * Builds the media page around two objects that belong together, a page model and a player, and
 * replaces both when the service key changes. MediaPage owns them and passes them down by context,
 * PageLayout works out which tab can be shown and whether the page is loading, and ServerMedia
 * starts the player. Tabs and sheets then read the model and the player through hooks. Navigation
 * arrives as location state, which is handed to the model and then partly dropped.
 */
import { Search } from 'lucide-react';
import { type ReactNode, Suspense, useEffect, useEffectEvent, useState } from 'react';
import { type Location, useLocation } from 'react-router';
import { errorText, isNotInDemo } from '~/core/model/apiError';
import { useFlagsFor } from '~/core/net/features/featureHooks';
import { useServiceKey } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRootClass } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import {
  MusicPlayer,
  PlayerContext,
  useMusic,
  usePlayer,
  usePlayerState,
  usePosition,
} from '~/media/player/MusicPlayer';
import { FailureToast } from '~/media/player/PlayerFailure';
import { usePracticeList } from '~/media/practice/usePracticeList';
import { ToggleStrip } from '~/media/ui/choices';
import { joinSummary, usePageContext } from '~/shell/ask/pageInView';
import { ServiceNote } from '~/shell/controls/servers/ServiceNote';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { Nav } from '~/shell/nav/Nav';
import { useTabPlace } from '~/shell/nav/scroll/scrollPlaces';
import { useDropFromState } from '~/shell/nav/useDropFromState';
import { UserChip } from '~/shell/profile/UserChip';
import { useContentLoading } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';
import { PageDock } from '~/shell/ui/page/PageDock';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { playerSummary } from './askContext';
import { MediaAskBar } from './MediaAskBar';
import { MediaPageModel, parseArrival } from './MediaPageModel';
import { PageContext, PracticeContext, useMediaPage, usePracticeCatalog } from './mediaContext';
import { TopBlock } from './TopBlock';
import {
  canShow,
  kindLabels,
  listOfKind,
  type MediaTab,
  searchAllKinds,
  type TabAvailability,
  type WatchKind,
  watchKinds,
} from './tabNames';
import { useTabServer } from './tabServer';
import { tabs } from './tabs';
import { typingNow, useCursorKept } from './typing';
import './mediaPage.css';

const LazyAboutSheet = lazyPart(async () => (await import('~/media/sheets/about/AboutSheet')).AboutSheet);
const LazyChannelPage = lazyPart(async () => (await import('~/media/sheets/channel/ChannelPage')).ChannelPage);
const LazyOutputChooser = lazyPart(async () => (await import('~/media/sheets/OutputChooser')).OutputChooser);
const LazySearchAllSheet = lazyPart(async () => (await import('~/media/sheets/SearchAllSheet')).SearchAllSheet);

/** Whether a server offers something; undefined until it has answered. */
function useKnownFlag(flag: 'speech_recent' | 'watch', server: string): boolean | undefined {
  const flags = useFlagsFor(flag, server);
  // Undefined has to stay apart from false, because a tab is given up only on a definite no. An
  // answer that lacks the flag counts as false.
  return flags === undefined ? undefined : flags?.[flag] === true;
}

/** The tab to show, and which tabs there are. The chosen tab stays until it is known that the server lacks it. */
function useShownTab() {
  const page = useMediaPage();
  const chosen = useStore(page.state, ({ tab }) => tab);
  const { list, absent } = usePracticeCatalog();
  const chats = useKnownFlag('speech_recent', useSpeech(replyServer));
  const watch = useKnownFlag('watch', useServiceServer('/watch'));
  const hasMusic = useMusic(() => true) ?? false;
  const catalogKnown = list !== undefined || absent;
  // The practice entry remains undefined until the catalog has either a list or is known to be
  // absent. Tabs without an entry here are also undefined, so they are not treated as missing.
  const available: TabAvailability = { chats, watch, practice: catalogKnown ? !absent : undefined };

  // Changing the stored choice waits for the player, the catalog and the chats flag. If 'practice'
  // is chosen and absent while the chats flag is still unknown, the return value below already
  // shows 'now', but the choice itself is kept until that flag arrives.
  const isMissing = hasMusic && catalogKnown && chats !== undefined && available[chosen] === false;
  useEffect(() => {
    if (isMissing) page.showNow();
  }, [isMissing, page]);

  return { tab: available[chosen] === false ? 'now' : chosen, available };
}

/** The sheet that is open over the page. */
function PageSheets({ available }: { available: TabAvailability }) {
  const page = useMediaPage();
  const sheet = useStore(page.state, (state) => state.sheet);
  const output = useMusic(({ where }) => where);

  switch (sheet?.name) {
    case 'about': {
      // The page closes the sheet before the sheet's own callback runs, so that something opened
      // by the callback is not closed right after it.
      const close = (acted: boolean) => {
        page.closeSheet();
        sheet.onClose?.(acted);
      };
      // Another item gets a new key and so a freshly mounted sheet, which carries over no state
      // from the previous item.
      return <LazyAboutSheet key={`${sheet.item.uri} ${sheet.item.title}`} item={sheet.item} onClose={close} />;
    }
    case 'channel':
      return <LazyChannelPage who={sheet.who} onClose={page.closeSheet} />;
    case 'output':
      // The player's current output comes first; the one passed along when the sheet was opened
      // serves until the player reports any.
      return <LazyOutputChooser output={output ?? sheet.output} onClose={page.closeSheet} />;
    case 'search': {
      // Offers a search only for kinds whose own tab can be shown, so its results have a list to
      // lead to.
      const kinds = searchAllKinds.filter((kind) => canShow(listOfKind(kind).tab, available));
      return <LazySearchAllSheet kinds={kinds} onSeeAll={page.seeAll} onClose={page.closeSheet} />;
    }
    default:
      return null;
  }
}

const loadingNote = <LoadState of={{ data: undefined, error: undefined, loading: true }} />;

interface ShownProps {
  tab: MediaTab;
  watchKind: WatchKind;
}

/** Tells an agent that is asked from the header what is on screen. A component, because it follows the position. */
function PageSummary({ tab, watchKind }: ShownProps) {
  const t = useTranslate();
  const position = usePosition();
  const playing = usePlayerState((state) => playerSummary(t, state, position));
  // On the 'now' tab this is false and only the playing part describes the page. On 'watch' the
  // label of the chosen kind is used, since the tab's own label would not tell which list is
  // shown.
  const list = tab !== 'now' && t(tab === 'watch' ? kindLabels[watchKind] : tabs[tab].label);
  usePageContext({ label: t('nav.media'), summary: joinSummary(list, playing) });
  return null;
}

function TabContent({ tab, watchKind }: ShownProps) {
  const t = useTranslate();
  const page = useMediaPage();
  const seed = useStore(page.state, (state) => state.seed);
  // Until the player's state has arrived, the page itself says that it is loading.
  const arrived = useMusic(() => true);
  const { Content } = tabs[tab];
  const kinds = watchKinds.map((value) => ({ value, label: t(kindLabels[value]) }));
  // The key of Content includes `seed.n` beside the tab and the kind, so a new seed with the same
  // words but another number still mounts the list anew with its `seedQuery`.
  return (
    <div className="media-tab" data-tab={tab}>
      {tab === 'watch' && (
        <ToggleStrip label={t('media.watch')} value={watchKind} choices={kinds} onChoose={page.showWatchKind} />
      )}
      <Suspense fallback={arrived && loadingNote}>
        <Content key={`${tab} ${watchKind} ${seed?.n}`} seedQuery={seed?.q} watchKind={watchKind} />
      </Suspense>
    </div>
  );
}

/** What shows the things of one server. It starts anew for another one, whose player and lists are others. */
function ServerMedia({ tab, children }: { tab: MediaTab; children: ReactNode }) {
  const player = usePlayer();
  const begin = useLateFailure();
  // Kept in state so that the function stays the same one across renders. The effect below depends
  // on it, and a new function each time would start the player again after every render.
  const [beginHere] = useState(() => (tried: string) => begin(tried).failed);
  // What `start` returns is passed to React as the effect's cleanup, which runs when this
  // component unmounts or gets another player.
  useEffect(() => player.start(beginHere), [player, beginHere]);
  useTabPlace(`mivora.media.place.${tab}`);
  return children;
}

function PageLayout() {
  const t = useTranslate();
  const page = useMediaPage();
  const { tab, available } = useShownTab();
  const server = useTabServer(tab);
  const watchKind = useStore(page.state, (state) => state.watchKind);
  const arrived = useMusic(() => true) ?? false;
  const error = usePlayerState((state) => state.pollError);
  // The boxes stay when another server's player takes over.
  const loading = !arrived && !error && !page.goesOn;
  // When the failure means that the demo doesn't have this, neither the top block nor the tab's
  // content is drawn.
  const isMissing = isNotInDemo(error);
  const { refresh } = usePlayer();
  // Before the first answer, a tab that doesn't need the player says by itself what it can't reach.
  const standsAlone = !arrived && !loading && tabs[tab].standsAlone;

  useContentLoading(loading);
  // The document scrolls the page, so its root carries the class that keeps the bars from folding.
  useRootClass('media-tab-now', tab === 'now');

  // ServerMedia is keyed by the service key, so its effects, the tab's content and the open sheet
  // are rebuilt for another server, while the header and the dock stay mounted.
  return (
    <div className="page media-page">
      <header className="bar">
        <Nav current="media" sub={server} />
        <Key
          look="icon"
          aria-label={t('media.searchAll')}
          title={t('media.searchAll')}
          data-testid="media-search-key"
          onClick={() => page.openSheet({ name: 'search' })}
        >
          <Search size="1.1em" aria-hidden />
        </Key>
        <UserChip compact />
      </header>
      <ServerMedia key={useServiceKey()} tab={tab}>
        <main>
          <ServiceNote id="music" />
          {tab === 'watch' && <ServiceNote id="watch" />}
          <LoadState
            of={{ data: undefined, error: standsAlone || arrived ? undefined : error, loading, reload: refresh }}
          />
          {!loading && !isMissing && <TopBlock tab={tab} available={available} />}
          {(arrived || standsAlone || page.goesOn || tab === 'now') && !isMissing && (
            <TabContent tab={tab} watchKind={watchKind} />
          )}
        </main>
        <PageSheets available={available} />
        <FailureToast />
      </ServerMedia>
      <PageSummary tab={tab} watchKind={watchKind} />
      <PageDock>
        {/* In the page, it would move what the user is about to press. */}
        {arrived && error && <Toast failed>{errorText(error)}</Toast>}
        <LazySpeechControls />
        <MediaAskBar tab={tab} watchKind={watchKind} />
      </PageDock>
    </div>
  );
}

/** The remote for the server's player, and the home of the media lists. */
export function MediaPage() {
  const location = useLocation();
  const serviceKey = useServiceKey();
  // The initialiser runs once, so the model and the player survive later renders. The key is
  // stored beside them to tell which server they were made for.
  const [shown, setShown] = useState(() => ({
    serviceKey,
    page: new MediaPageModel(location.state),
    player: new MusicPlayer(),
  }));
  const { page, player } = shown;
  const practice = usePracticeList();
  // State is set during render on purpose: React then renders again before it goes on to the
  // children, so they don't get the old player under the new key. The condition is false in that
  // second render, which ends the loop. The new model receives the old one and what is being
  // typed.
  if (shown.serviceKey !== serviceKey) {
    const next = new MediaPageModel(undefined, { page, typing: typingNow() });
    setShown({ serviceKey, page: next, player: new MusicPlayer() });
  }

  useCursorKept(page);

  const dropFromState = useDropFromState();
  // Holds the first location for good, as no setter is taken. The effect below also runs on mount,
  // and comparing with this keeps the model from receiving its first arrival twice.
  const [opened] = useState(location);
  const arrive = useEffectEvent((to: Location) => {
    // The page was made for the first one.
    if (to !== opened) page.arrive(to.state);
    // What the navigation asked for holds only until the user chooses something else.
    if (parseArrival(to.state).tab) dropFromState('tab', 'list', 'reply');
  });
  // Depends on the location alone. `arrive` is an effect event and sees the latest page, so a
  // change of server doesn't replay an old navigation on the new model.
  useEffect(() => arrive(location), [location]);

  return (
    <PageContext value={page}>
      <PlayerContext value={player}>
        <PracticeContext value={practice}>
          <PageLayout />
        </PracticeContext>
      </PlayerContext>
    </PageContext>
  );
}
