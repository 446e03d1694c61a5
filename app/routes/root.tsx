import { useDeferredValue, useEffect, useLayoutEffect } from 'react';
import { Outlet, useLocation, useMatches } from 'react-router';
import { LazyThreadMenu } from '~/conversation/menu/LazyThreadMenu';
import { ThreadLinkInterceptor } from '~/conversation/text/ThreadLinkInterceptor';
import { isBridgedSession } from '~/core/model/ids';
import { reportWebReady } from '~/core/native/shell/appUpdate';
import { useServicesRefresh } from '~/core/net/features/featureHooks';
import { threadInPath } from '~/core/net/links/threadLinks';
import { ServerContext, useOpenedServer } from '~/core/net/pageServer';
import { statusReaders } from '~/core/net/routing/serverStatus';
import { useCurrentPairingKey, useDemoMode, usePaired, useServersInUse } from '~/core/servers/pairingHooks';
import { isPaired, onSignInByOtherTab, repairServerAddress } from '~/core/servers/pairings';
import { migrateSecureStorage } from '~/core/servers/secureStorage';
import { isDemoMode } from '~/core/servers/serverBase';
import { followBrowserLanguage, loadScreenTexts, type TextKey, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { startNews } from '~/news/startNews';
import { startBars } from '~/shell/bars/bars';
import { BootScreen } from '~/shell/brand';
import { BubbleGuard } from '~/shell/bubble/BubbleGuard';
import { isBubble } from '~/shell/bubble/bubble';
import { AndroidBackKey } from '~/shell/nav/back/AndroidBackKey';
import { AppMenuContext } from '~/shell/nav/menu/AppMenuContext';
import { useBootCover } from '~/shell/start/bootCover';
import { useFirstContentShown } from '~/shell/start/firstContent';
import { LaunchListeners } from '~/shell/start/LaunchListeners';
import { Redirect, useRedirect } from '~/shell/start/redirects';
import { useReloadForParts } from '~/shell/start/reloadForParts';
import { syncLanguageFromServer } from '~/shell/start/serverLanguage';
import { useWhenVisible } from '~/shell/start/useWhenVisible';
import { DemoBar } from '~/shell/start/welcome/DemoBar';
import { dockedThread, TalkDockContext } from '~/speech/player/playerSlots';
import { OrgListenProvider, SpeechProvider, spokenThread } from '~/speech/store/SpeechProvider';

/** Prepares what the first render needs: the stored credentials, and the hold for unseen news. */
export async function rootLoader(): Promise<null> {
  await migrateSecureStorage();
  repairServerAddress();
  if (isDemoMode() || !isPaired()) await followBrowserLanguage();
  startNews(location.pathname);
  return null;
}

/** The `handle` of a screen's route. */
export interface RouteHandle {
  title?: TextKey;
  /** An unpaired device is redirected away from this screen. */
  needsServer: boolean;
  /** The screen shows what all servers have, so one that refuses this device doesn't replace it. */
  showsAll: boolean;
}

const LazyOverlays = lazyPart(async () => (await import('./overlays')).default);

const LazyCodeFailureToast = lazyPart(async () => (await import('~/shell/start/CodeFailureToast')).CodeFailureToast);

const LazyThreadDock = lazyPart(async () => (await import('~/conversation/page/ThreadDock')).ThreadDock);

// It opens with the thread's own actions in place, which would push the rest down if they came later.
const LazyAppMenu = lazyPart(async () => {
  const [{ AppMenu }] = await Promise.all([import('~/sessions/nav/AppMenu'), LazyThreadMenu.load()]);
  return AppMenu;
});

const LazyRefusedPage = lazyPart(async () => {
  const [{ RefusedPage }] = await Promise.all([import('./RefusedPage'), loadScreenTexts()]);
  return RefusedPage;
});

/** Names the page by its section, never by a thread or a person: the browser's history outlives signing out. */
function useDocumentTitle(title: TextKey | undefined): void {
  const t = useTranslate();
  // The page's texts are there once it shows, but not yet while this renders.
  useEffect(() => {
    document.title = title ? `${t(title)} · Mivora` : 'Mivora';
  }, [t, title]);
}

/** Whether all servers whose things a screen shows have unpaired this device: the current one, or every one in use. */
function useRefused(showsAll: boolean): boolean {
  const servers = useServersInUse();
  const shown = showsAll ? servers : servers.slice(0, 1);
  return useStore(
    statusReaders,
    ({ serverStatus }) => shown.length > 0 && shown.every(({ base }) => serverStatus(base) === 'unpaired'),
  );
}

/** Whether a path leads to a thread that only a server has. */
function isServerThread(path: string): boolean {
  const session = threadInPath(path)?.session;
  return session !== undefined && !isBridgedSession(session);
}

/** The present screen, which belongs to the server that was current when it opened. */
function Screen({ path }: { path: string }) {
  return (
    <ServerContext value={useOpenedServer(path)}>
      <Outlet />
    </ServerContext>
  );
}

/**
 * The frame of every screen; it stays mounted for the life of the page. Everything imported here is part of the first
 * load, so whatever can wait for the first screen belongs in `overlays.tsx`.
 */
export function AppRoot() {
  const { pathname: path } = useLocation();
  const demo = useDemoMode();
  const paired = usePaired();
  const hasServer = paired && !demo;
  const handles = useMatches().map(({ handle }) => handle as RouteHandle | undefined);
  const showsServer = handles.some((handle) => handle?.needsServer);
  const redirect = useRedirect(showsServer);
  const isRefused = useRefused(handles.some((handle) => handle?.showsAll));
  const lacksServer = showsServer ? isRefused : !paired && isServerThread(path);

  const hasScreen = useStore(LazyRefusedPage.isLoaded) || !lacksServer;
  const isCovered = useBootCover(!redirect && hasScreen);
  const showsOverlays = useDeferredValue(useFirstContentShown(!redirect));

  useLayoutEffect(startBars, []);
  useWhenVisible(syncLanguageFromServer, useCurrentPairingKey());
  useEffect(() => void reportWebReady(), []);
  useEffect(() => onSignInByOtherTab(() => location.reload()), []);
  useServicesRefresh();
  useReloadForParts();
  useDocumentTitle(handles.at(-1)?.title);

  const screen = () => {
    if (redirect) return <Redirect to={redirect} />;
    return lacksServer ? <LazyRefusedPage /> : <Screen path={path} />;
  };
  return (
    <SpeechProvider>
      <OrgListenProvider>
        {isCovered && <BootScreen />}
        {demo && path !== '/pairing' && <DemoBar />}
        {/* No Suspense here: the previous screen stays until the next has loaded, and a fallback would delay it. */}
        <AppMenuContext value={LazyAppMenu}>
          <TalkDockContext value={LazyThreadDock}>{screen()}</TalkDockContext>
        </AppMenuContext>
        {isBubble() && <BubbleGuard />}
        <LaunchListeners spokenThread={spokenThread} dockedThread={dockedThread} />
        <AndroidBackKey />
        <ThreadLinkInterceptor />
        {showsOverlays && <LazyOverlays path={path} hasServer={hasServer} />}
        {/* A part of its own, to say so if the overlays can't be loaded. */}
        {showsOverlays && <LazyCodeFailureToast />}
      </OrgListenProvider>
    </SpeechProvider>
  );
}
