import * as v from 'valibot';
import { isOtherServerInUse } from '~/core/pairing/pairings';
import { withoutSlash } from '~/core/pairing/serverBase';
import { storedStore, tabText, textCodec } from '~/lib/store';
import { isUnder } from './serviceRoute';
import { moveStoredViews } from './storedViews';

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

// The recent replies are replayed by their ids, so they must come from the server that takes the commands.
const speechRoots = ['/speech/now', '/speech/ctl', '/speech/sentences', '/speech/say', '/speech/recent'];

/** The server that was chosen for a path without a thread. */
export const pinnedServer = (path: string) => (speechRoots.some((root) => isUnder(path, root)) ? speechServer() : null);

/** Updates pins after a server has moved, including the lists' stored views. */
export function movePinnedServers(oldBase: string, newBase: string): void {
  if (speechBase.get() === oldBase) speechBase.set(newBase);
  if (chosenSettingsServer.get() === oldBase) chosenSettingsServer.set(newBase);
  moveStoredViews(oldBase, newBase);
}
