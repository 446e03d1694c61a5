import { isNative, registerNativePlugin } from '~/core/device/bridge';
import { translate } from '~/i18n/runtime';
import { isPageVisible } from '~/lib/dom/visibility';
import { isShellFileUrl, isWebAddress, openTab } from './webAddress';

/** How long an app has to take over before the fallback opens. */
const appLinkFallbackMs = 1_500;

const plugin = registerNativePlugin<{ openInBrowser(request: { url: string }): Promise<unknown> }>('Assist');

/** Parses as a browser does: whitespace is skipped, and a bare path is relative to this page. */
const schemeOf = (url: string) =>
  url.trim() && URL.canParse(url, location.href) ? new URL(url, location.href).protocol : '';

const refusedSchemes = ['', 'javascript:', 'data:', 'blob:', 'vbscript:', 'filesystem:', 'file:', 'content:'];

/** Links come from servers and catalogues, so none may run in the page or open a file of the phone. */
const isRefused = (url: string) => refusedSchemes.includes(schemeOf(url)) || isShellFileUrl(url);

/** Opens an address outside the app: on the phone with its browser. Files are opened with `openFile`. */
export async function openExternal(url: string): Promise<void> {
  if (isRefused(url)) return;
  if (!isNative()) return openTab(url);
  try {
    await plugin.openInBrowser({ url });
  } catch {
    openTab(url);
  }
}

/** Whether the page was opened from an iPhone's home screen. It has no tabs there, and no way back from a file. */
export const isHomeScreenApp = (): boolean => 'standalone' in navigator && navigator.standalone === true;

/** Opens a tab for what is still on its way. Call it from the tap's handler: a browser blocks one that opens long after. */
export function openEmptyTab(): Window | null {
  const tab = isNative() ? null : window.open('', '_blank');
  if (tab) tab.opener = null;
  return tab;
}

/**
 * Opens a web page whose address is still on its way, such as a sign-in page. Call it from the tap's handler, as
 * `openEmptyTab`. The phone's browser opens only once the address is known, if the user still waits for it.
 */
export async function openWhenKnown(address: Promise<string>, isAwaited: () => boolean): Promise<void> {
  const tab = openEmptyTab();
  try {
    const url = await address;
    if (!isWebAddress(url)) throw new Error(translate('common.couldNotSave'));
    if (tab) tab.location.replace(url);
    else if (isAwaited()) await openExternal(url);
  } catch (error) {
    tab?.close();
    throw error;
  }
}

/** Calls back after a delay if no app has come to the foreground. */
function whenStillHere(stay: () => void): void {
  let left = false;
  const leave = () => {
    left = true;
  };
  window.addEventListener('blur', leave);
  setTimeout(() => {
    window.removeEventListener('blur', leave);
    // In the shell, another app hides the page. A browser page stays visible but loses focus.
    const stillHere = isNative() ? isPageVisible() : !left && document.hasFocus();
    if (stillHere) stay();
  }, appLinkFallbackMs);
}

/** Opens a link that may belong to another app. The fallback opens when no app takes it. */
export function openLink(url: string, fallback = ''): void {
  const openFallback = () => void openExternal(fallback);
  if (isRefused(url)) openFallback();
  else if (/^https?:$/.test(schemeOf(url))) openTab(url);
  else {
    window.open(url, '_self');
    whenStillHere(openFallback);
  }
}
