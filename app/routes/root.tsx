import { lazy, Suspense, startTransition, useEffect, useState } from 'react';
import { Outlet, useLocation, useMatches } from 'react-router';
import { reportWebReady } from '~/core/native/shell/appUpdate';
import { useServicesRefresh } from '~/core/net/features/featureHooks';
import { useCurrentPairingKey, useDemoMode, usePaired } from '~/core/pairing/pairingHooks';
import { onPairingByOtherTab } from '~/core/pairing/pairings';
import { migrateSecureStorage } from '~/core/pairing/secureStorage';
import { isDemoMode } from '~/core/pairing/serverBase';
import { unpocketAll } from '~/core/thread/pocket';
import { loadOtherLanguages } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { startDemoServer } from '~/shell/demo/startDemoServer';
import { useDpad } from '~/shell/dpad/useDpad';
import { DemoBar } from '~/shell/start/DemoBar';
import { Redirect } from '~/shell/start/redirects/Redirect';
import { useRedirect } from '~/shell/start/redirects/useRedirect';
import { syncLanguageFromServer } from '~/shell/start/serverLanguage';
import { usePinchTextSize } from '~/shell/start/textSize/usePinchTextSize';
import { useBuildReport } from '~/shell/start/useBuildReport';
import { useInspectSwitch } from '~/shell/start/useInspectSwitch';
import { useKeptFocus } from '~/shell/start/useKeptFocus';
import { useSettingsRouting } from '~/shell/start/useSettingsRouting';
import { useViewportHeight } from '~/shell/start/useViewportHeight';
import { useWhenShown } from '~/shell/start/useWhenShown';

/** What must be ready before anything is drawn: the stored credentials, and in the demo its server. */
export async function rootLoader(): Promise<null> {
  await migrateSecureStorage();
  if (isDemoMode()) await startDemoServer();
  return null;
}

/** What a route tells the root of its screen. */
export interface RouteHandle {
  /** Without a server the screen makes no sense. */
  needsServer: boolean;
}

const retryMs = 5_000;

/** The page that shows is worth keeping when the network fails just then. */
const loadOverlays = (): Promise<typeof import('./overlays')> =>
  import('./overlays').catch(() => sleep(retryMs).then(loadOverlays));

const Overlays = lazy(loadOverlays);

const needsServer = ({ handle }: { handle: unknown }) => (handle as RouteHandle | undefined)?.needsServer === true;

/** The frame of every screen: what runs for the whole life of the page, and what lies around the page shown. */
export function AppRoot() {
  const { pathname: path } = useLocation();
  const demo = useDemoMode();
  const hasServer = usePaired() && !demo;
  const redirect = useRedirect(useMatches().some(needsServer));

  const pairing = useCurrentPairingKey();
  // What lies over the page can wait until there is a page, and so can the languages that the user does not read.
  const [shown, setShown] = useState(false);
  const hasPage = !redirect;
  useEffect(() => {
    if (!hasPage) return;
    startTransition(() => setShown(true));
    void loadOtherLanguages();
  }, [hasPage]);

  useKeptFocus(path);
  useViewportHeight();
  useInspectSwitch();
  useDpad();
  usePinchTextSize();
  useWhenShown(syncLanguageFromServer, pairing);
  useBuildReport();
  useEffect(() => void reportWebReady(), []);
  // What this page shows and follows was the old pairing's.
  useEffect(() => onPairingByOtherTab(() => location.reload()), []);
  useWhenShown(unpocketAll);
  useServicesRefresh();
  useSettingsRouting(path);

  if (redirect) return <Redirect to={redirect} />;
  return (
    <>
      {demo && path !== '/pairing' && <DemoBar />}
      {/* Until a page has come, the one before it stays: React would hold back a page that something stood in for. */}
      <Outlet />
      <Suspense>{shown && <Overlays path={path} hasServer={hasServer} />}</Suspense>
    </>
  );
}
