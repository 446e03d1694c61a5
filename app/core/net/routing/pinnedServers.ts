import * as v from 'valibot';
import { usePageServer } from '~/core/net/pageServer';
import { isOtherServerInUse, serverInUse } from '~/core/servers/pairings';
import { withoutSlash } from '~/core/servers/serverBase';
import { createStore, storedStore, textCodec } from '~/lib/store';
import { useHeldServer } from './byServer';
import { knownMove } from './moved';

/** The server whose speech is followed, if that is not the current one. */
const speechBase = createStore('');

/** As it was chosen. It counts while that server is paired. */
export const chosenSettingsServer = storedStore('mivora.chat.settingsServer', v.string(), '', textCodec);

const ifInUse = (base: string | null | undefined) => (base && isOtherServerInUse(base) ? withoutSlash(base) : '');

/** This server's speech plays on the phone. */
export function setSpeechServer(base: string | null): void {
  speechBase.set(ifInUse(base));
}

export function speechServer(): string | null {
  const base = speechBase.get();
  return ifInUse(knownMove(base) ?? base) || null;
}

/** Chooses a server for the settings, null for the current one. A page takes it when it opens. */
export const setSettingsServer = (base: string | null) => chosenSettingsServer.set(ifInUse(base));

/**
 * The server that was chosen for the settings when a page opened. It goes into every call of the page, because another
 * tab may choose another one meanwhile.
 */
export function useChosenServer(): string {
  const current = usePageServer();
  // Another tab may have made it the current one, while the settings here belong to the one before.
  return useHeldServer(serverInUse(chosenSettingsServer.get())?.base ?? current);
}
