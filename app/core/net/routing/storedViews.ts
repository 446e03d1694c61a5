import { readStored, readTab, writeStored, writeTab } from '~/lib/storage';

/** The stored views of the lists, each of which may be narrowed to a server. */
const viewKeys = [
  'mivora.chat.threadFilter',
  'mivora.chat.projectViews',
  'mivora.chat.chatsView',
  'mivora.chat.savedViews.v1',
];

/** What all windows share, and what this one has for itself. */
const areas = [
  { read: readStored, write: writeStored },
  { read: readTab, write: writeTab },
];

/** Keeps the lists' stored views narrowed to a server that has moved. */
export function moveStoredViews(oldBase: string, newBase: string): void {
  const field = (base: string) => `"server":${JSON.stringify(base)}`;
  for (const key of viewKeys) {
    for (const { read, write } of areas) {
      const parts = read(key).split(field(oldBase));
      if (parts.length < 2) continue;
      write(key, parts.join(field(newBase)));
      // An open list picks this up as it would a change from another tab.
      globalThis.dispatchEvent?.(new StorageEvent('storage', { key }));
    }
  }
}
