/*
 * Sets up background notifications from two effects, one that follows the language and one that
 * runs at each change of path.
 */
import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { isNative } from '~/core/native/bridge';
import { setNotifierLanguage, syncBackgroundNotify } from '~/core/native/notify/backgroundNotify';
import { requestNotificationPermission } from '~/core/native/notify/notifications';
import { askQuietAccess } from '~/core/native/speech/speech';
import { isPaired } from '~/core/pairing/pairings';
import { isDemoMode } from '~/core/pairing/serverBase';
import { useLanguage } from '~/i18n/runtime';

async function prepareNotifier(): Promise<void> {
  const paired = isPaired();
  // The permission is awaited before the sync. An unpaired app is still synced, but the user is
  // asked for nothing.
  if (paired) await requestNotificationPermission();
  await syncBackgroundNotify();
  if (paired) askQuietAccess();
}

/** Keeps the phone's background notifier in sync with the server and language, and requests its permission. */
export function useNotifier(): void {
  const language = useLanguage();
  const { pathname } = useLocation();
  useEffect(() => setNotifierLanguage(language), [language]);
  useEffect(() => {
    // Since the path is the dependency, leaving '/pairing' runs this again, by then with the new
    // pairing state.
    if (isNative() && pathname !== '/pairing' && !isDemoMode()) void prepareNotifier();
  }, [pathname]);
}
