import * as v from 'valibot';
import { apiRequest } from '~/core/net/request';
import { pairingWith, serverKeyAt } from '~/core/net/routing/byServer';
import { addressOfKey } from '~/core/servers/pairings';
import { currentServerBase, isDemoMode } from '~/core/servers/serverBase';
import { currentLanguage, setLanguage } from '~/i18n/runtime';
import { storedStore, textCodec } from '~/lib/store';

/** The server that the app has its language from. Another one that becomes current may speak another to its agents. */
const source = storedStore('mivora.chat.languageFrom', v.string(), '', textCodec);

const sourceKey = () => source.get() || serverKeyAt(currentServerBase());

/** Shows a server's language, once it is known, if the app has its own from there. */
export function followLanguage(server: string, code: unknown): void {
  if (code === undefined || serverKeyAt(server) !== sourceKey()) return;
  takeLanguageFrom(server, code);
}

/** The app follows this server from now on, since the user has chosen its language. */
export function takeLanguageFrom(server: string, code: unknown): void {
  source.set(serverKeyAt(server));
  setLanguage(code);
}

/** Asks for the language that the user has chosen, perhaps on another device. On failure the page keeps its own. */
export async function syncLanguageFromServer(): Promise<void> {
  if (isDemoMode()) return;
  // Once that server has gone, the one that is left counts.
  if (source.get() && !pairingWith(addressOfKey(source.get()))) source.set('');
  const server = addressOfKey(sourceKey());
  if (!pairingWith(server)) return;
  const shown = currentLanguage();
  const answer = await apiRequest('GET', '/settings/language', undefined, { server }).catch(() => undefined);
  // The user may have chosen another language or server meanwhile. One that names no language speaks English.
  if (answer && shown === currentLanguage()) followLanguage(server, answer.language ?? 'en');
}
