import { SaveError } from '~/core/native/files/saving';
import type { TextKey } from '~/i18n/runtime';

/**
 * Where a file went: a folder of the phone, the browser's downloads, a new tab in which the user can save it, or the app
 * that they chose.
 */
export type SavedTo = 'pictures' | 'downloads' | 'browser' | 'tab' | 'shared';

/** What to tell the user after saving. A new tab speaks for itself, and so does another app. */
export const savedTexts: Partial<Record<SavedTo, TextKey>> = {
  pictures: 'viewer.savedPictures',
  downloads: 'viewer.savedDownloads',
  browser: 'viewer.savedBrowser',
};

/** What to tell the user when saving failed. */
export function saveFailureText(error: unknown): TextKey {
  const why = error instanceof SaveError ? error.why : 'failed';
  if (why === 'old-android') return 'viewer.saveOldAndroid';
  return why === 'update' ? 'viewer.saveUpdate' : 'viewer.saveFailed';
}
