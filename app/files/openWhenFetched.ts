import { isHomeScreenApp, openEmptyTab } from '~/core/native/links';
import { translate } from '~/i18n/runtime';
import { loadWithTexts } from '~/lib/async/lazyPart';
import { isSafari } from '~/lib/dom/isSafari';
import type { SavedTo } from './savedTexts';

const tabMetas = '<meta name="viewport" content="width=device-width"><meta name="color-scheme" content="dark light">';

interface FetchedFile {
  name: string;
  type?: string;
  /** It won't be shown in a tab, but saved. */
  isSaved?: boolean;
}

/**
 * Opens a file whose bytes or address are still on their way, if the user still waits for it then. Returns where it was
 * saved when it could not be opened. Call it from the press: Safari opens no tab once the page has waited.
 */
export async function openWhenFetched(
  file: Promise<Blob | string>,
  isAwaited: () => boolean,
  { name, type, isSaved }: FetchedFile,
): Promise<SavedTo | undefined> {
  const tab = isSafari() && !isHomeScreenApp() && !isSaved ? openEmptyTab() : null;
  // A chat's file can take a minute to come.
  if (tab) tab.document.body.innerHTML = tabMetas + translate('thread.fileOpening');
  try {
    const fetched = await file;
    // Not before it has come: some browsers never ask again for code that they once couldn't load.
    const { openFetched } = await loadWithTexts(() => import('./openExternally'));
    if (isAwaited()) return await openFetched(fetched, name, type, tab);
    tab?.close();
    return undefined;
  } catch (error) {
    tab?.close();
    throw error;
  }
}
