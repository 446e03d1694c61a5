import { readStored, writeStored } from '~/lib/storage';

/** The stored views of the lists, each of which may be narrowed to a server. */
const viewKeys = [
  'mivora.chat.threadFilter',
  'mivora.chat.projectViews',
  'mivora.chat.chatsView',
  'mivora.chat.savedViews.v1',
];

/** Keeps the lists' stored views narrowed to a server that has moved. */
export function moveStoredViews(oldBase: string, newBase: string): void {
  const field = (base: string) => `"server":${JSON.stringify(base)}`;
  for (const key of viewKeys) {
    const parts = readStored(key).split(field(oldBase));
    if (parts.length < 2) continue;
    writeStored(key, parts.join(field(newBase)));
    // An open list picks this up as it would a change from another tab.
    globalThis.dispatchEvent?.(new StorageEvent('storage', { key }));
  }
}
