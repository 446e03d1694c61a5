import * as v from 'valibot';
import { isPaired } from '~/core/servers/pairings';
import { setThreadsHeld } from '~/core/thread/held';
import { validItems } from '~/lib/data/fields';
import { isStorageReadable, readStored, writeStored } from '~/lib/storage';
import { createStore, parseStored } from '~/lib/store';

/**
 * The ids of the release notes, newest first. Each note is a file `entries/<id>.json`, with an id of the form
 * YYYY-MM-DD-HHMM-slug. Only the file names are read here, which keeps the texts out of the first load.
 */
export const newsIds: readonly string[] = Object.keys(import.meta.glob('./entries/*.json'))
  .map((path) => path.slice('./entries/'.length, -'.json'.length))
  .sort()
  .reverse();

const newestKey = 'mivora.whatsNewSeen';
const idsKey = 'mivora.whatsNewSeenIds';
const welcomeKey = 'mivora.welcomeOwed';

export const isWelcomeOwed = () => readStored(welcomeKey) === '1';
export const setWelcomeOwed = (owed: boolean) => writeStored(welcomeKey, owed ? '1' : '');

/** Marks every release note of this build as seen. */
export function markNewsSeen(ids = newsIds): void {
  if (!ids[0]) return;
  writeStored(newestKey, ids[0]);
  writeStored(idsKey, JSON.stringify(ids));
}

/** The ids of the notes that this device hasn't seen. A fresh install has none, and is owed the welcome instead. */
export function unseenNews(paired: boolean, ids = newsIds): string[] {
  if (!isStorageReadable()) return [];
  const newestSeen = readStored(newestKey);
  if (!newestSeen) {
    if (paired) return ids.slice(0, 1);
    markNewsSeen(ids);
    setWelcomeOwed(true);
    return [];
  }
  const seen = parseStored<string[] | null>(readStored(idsKey), validItems(v.string()), null);
  return ids.filter((id) => (seen ? !seen.includes(id) : id > newestSeen));
}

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
