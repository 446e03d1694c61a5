import { apiRequest } from '~/core/net/request';
import { isPaired } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { setLanguage } from '~/i18n/runtime';

/** Adopts the language that the user has chosen on the current server. On failure the page keeps its own. */
export async function syncLanguageFromServer(): Promise<void> {
  if (!isPaired()) return;
  const base = currentServerBase();
  // The server is explicit: while another server's settings are open, the request would be routed there.
  const answer = await apiRequest('GET', '/settings/language', undefined, { at: base }).catch(() => undefined);
  if (answer && base === currentServerBase()) setLanguage(answer.language);
}
