import { apiRequest } from '~/core/net/request';
import { isPaired } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { setLanguage } from '~/i18n/runtime';

/** Takes over the language that the user has chosen on the current server. Without an answer the page keeps its own. */
export async function syncLanguageFromServer(): Promise<void> {
  if (!isPaired()) return;
  const base = currentServerBase();
  // Named outright: while another server's settings are open, this question would go there.
  const answer = await apiRequest('GET', '/settings/language', undefined, { at: base }).catch(() => undefined);
  if (answer && base === currentServerBase()) setLanguage(answer.language);
}
