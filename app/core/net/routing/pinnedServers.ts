import { useState } from 'react';
import * as v from 'valibot';
import { isOtherServerInUse } from '~/core/pairing/pairings';
import { currentServerBase, withoutSlash } from '~/core/pairing/serverBase';
import { readStored, readTab, writeStored, writeTab } from '~/lib/storage';
import { storedStore, tabText, textCodec } from '~/lib/store';
import { isUnder } from './services';

/** The server whose speech is followed, if that is not the current one. A reload doesn't end what is being read. */
const speechBase = tabText('mivora.speechServer');

/** As it was chosen; `settingsServer` says whether it still counts. */
export const chosenSettingsServer = storedStore('mivora.chat.settingsServer', v.string(), '', textCodec);

const ifInUse = (base: string | null | undefined) => (base && isOtherServerInUse(base) ? withoutSlash(base) : '');

/** This server's speech plays on the phone. */
export function setSpeechServer(base: string | null): void {
  speechBase.set(ifInUse(base));
}

export const speechServer = () => ifInUse(speechBase.get()) || null;

/** The server that was chosen for the settings, null for the current one. A page takes it when it opens. */
export const settingsServer = () => ifInUse(chosenSettingsServer.get()) || null;
export const setSettingsServer = (base: string | null) => chosenSettingsServer.set(ifInUse(base));

/**
 * The server that was chosen for the settings when a page opened. It goes into every call of the page, because another
 * tab may choose another one meanwhile.
 */
export const useChosenServer = () => useState(() => settingsServer() ?? currentServerBase())[0];

// The recent replies are replayed by their ids, so they must come from the server that takes the commands.
const speechRoots = ['/speech/now', '/speech/ctl', '/speech/sentences', '/speech/say', '/speech/recent'];

/** The server that was chosen for a path without a thread. */
export const pinnedServer = (path: string) => (speechRoots.some((root) => isUnder(path, root)) ? speechServer() : null);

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
function moveStoredViews(oldBase: string, newBase: string): void {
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

/** Updates pins after a server has moved, including the lists' stored views. */
export function movePinnedServers(oldBase: string, newBase: string): void {
  if (speechBase.get() === oldBase) speechBase.set(newBase);
  if (chosenSettingsServer.get() === oldBase) chosenSettingsServer.set(newBase);
  moveStoredViews(oldBase, newBase);
}
