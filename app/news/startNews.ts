import { isPaired } from '~/core/pairing/pairings';
import { setThreadsHeld } from '~/core/thread/held';
import { createStore } from '~/lib/store';
import { isWelcomeOwed, unseenNews } from './seen';

/** Where the app is, as far as the release notes care. */
export interface NewsPlace {
  path: string;
  paired: boolean;
}

export const canShowNews = ({ path, paired }: NewsPlace) => paired && path !== '/pairing';
export const isWelcomeDue = (place: NewsPlace) => canShowNews(place) && place.path !== '/welcome' && isWelcomeOwed();

/** The ids of the notes that were unseen when the page opened, until the user has been told about them. */
export const unseenIds = createStore<readonly string[]>([]);

/**
 * Works out what is unseen, before the first screen renders. The gate itself loads later: by then a fresh install may
 * have paired, and a conversation may have begun to read aloud.
 */
export function startNews(path: string): void {
  const place = { path, paired: isPaired() };
  const unseen = unseenNews(canShowNews(place));
  unseenIds.set(path === '/pairing' ? [] : unseen);
  if (isWelcomeDue(place) || (canShowNews(place) && unseen.length > 0)) setThreadsHeld(true);
}
