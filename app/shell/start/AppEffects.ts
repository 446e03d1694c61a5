import { useEffect } from 'react';
import { useLocation, useNavigationType } from 'react-router';
import { isNative } from '~/core/device/bridge';
import { useAdvancedMode } from '~/core/device/switches';
import { setNotifierLanguage, syncBackgroundNotify } from '~/core/native/notify/backgroundNotify';
import { requestNotificationPermission } from '~/core/native/notify/notifications';
import { setWebViewInspectable, useInspectable } from '~/core/native/shell/shellVersion';
import { askQuietAccess } from '~/core/native/speech/speech';
import { useCurrentPairingKey, useDemoMode } from '~/core/servers/pairingHooks';
import { isPaired } from '~/core/servers/pairings';
import { isDemoMode } from '~/core/servers/serverBase';
import { keepRowChanges } from '~/core/sessions/cachedLists';
import { tellEarlierReads } from '~/core/sessions/changes/tellRead';
import { startDraftChecks } from '~/core/sessions/drafts/draftChecks';
import { watchHoldChanges } from '~/core/sessions/holds/holds';
import { unpocketAll } from '~/core/thread/pocket';
import { startRoomWarming } from '~/core/thread/warm';
import { useLanguage } from '~/i18n/runtime';
import { readStored } from '~/lib/storage';
import { startBlackReport } from '~/shell/bars/screenOff/blackReport';
import { installDpad } from '~/shell/dpad/dpad';
import { useKeptFocus } from '~/shell/focus/useKeptFocus';
import { ignoreTouchesOnMovedKeys } from '~/shell/gestures/movedKeys';
import { keepPlaceOnPress } from '~/shell/gestures/openWord';
import { closeKeyboardOnSearch } from '~/shell/gestures/searchKey';
import { ignoreStraySecondTaps } from '~/shell/gestures/secondTap';
import { useScrollPlaces } from '~/shell/nav/scroll/scrollPlaces';
import { useOpeningMark } from '~/shell/nav/useOpeningMark';
import { useBuildReport } from './reportBuild';
import { startScreenStatePoll } from './screen/screenStatePoller';
import { useScreenContext } from './screen/useScreenContext';
import { usePinchTextSize } from './textSize/usePinchTextSize';
import { useWhenVisible } from './useWhenVisible';
import '~/shell/dpad/dpad.css';

/** Effects that run for the life of the page and can wait until the first screen shows. */
export function AppEffects(): null {
  const demo = useDemoMode();
  const pairing = useCurrentPairingKey();

  useKeptFocus(useLocation(), useNavigationType() === 'PUSH');
  useScrollPlaces();
  useOpeningMark();
  useDpad();
  usePinchTextSize();
  useInspectSwitch();
  useBuildReport();
  useWhenVisible(unpocketAll);
  useScreenContext();
  useNotifier();
  useEffect(ignoreTouchesOnMovedKeys, []);
  useEffect(ignoreStraySecondTaps, []);
  useEffect(closeKeyboardOnSearch, []);
  useEffect(keepPlaceOnPress, []);
  useEffect(keepRowChanges, []);
  useEffect(tellEarlierReads, []);
  useEffect(watchHoldChanges, []);
  useEffect(startDraftChecks, []);
  useEffect(() => (pairing && !demo ? startRoomWarming() : undefined), [pairing, demo]);
  useEffect(() => {
    if (demo) return;
    startScreenStatePoll();
    startBlackReport();
  }, [demo]);
  return null;
}

/** Enables remote debugging of the web view while the user has switched it on. */
function useInspectSwitch(): void {
  const inspectable = useInspectable();
  const on = useAdvancedMode() && inspectable;
  useEffect(() => setWebViewInspectable(on), [on]);
}

/** Arrow keys move the focus in menus; in the phone shell, which also runs on televisions, or if the user wishes, everywhere. */
function useDpad(): void {
  useEffect(() => installDpad(isNative() || readStored('mivora.dpad') === '1'), []);
}

/** One question at a time. The notifier follows the server meanwhile: the user may leave the first one open. */
async function prepareNotifier(): Promise<void> {
  void syncBackgroundNotify();
  if (!isPaired()) return;
  await requestNotificationPermission();
  askQuietAccess();
}

/** Keeps the phone's background notifier in sync with the server and language, and requests its permission. */
function useNotifier(): void {
  const language = useLanguage();
  const { pathname } = useLocation();
  useEffect(() => setNotifierLanguage(language), [language]);
  useEffect(() => {
    if (isNative() && pathname !== '/pairing' && !isDemoMode()) void prepareNotifier();
  }, [pathname]);
}
