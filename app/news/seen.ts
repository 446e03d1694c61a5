import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { isStorageReadable, readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { newsIds } from './newsIds';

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
