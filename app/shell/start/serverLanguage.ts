import { apiRequest } from '~/core/net/request';
import { isPaired } from '~/core/pairing/pairings';
import { sameServerCheck } from '~/core/pairing/serverStore';
import { currentLanguage, setLanguage } from '~/i18n/runtime';

/** Adopts the language that the user has chosen on the current server. On failure the page keeps its own. */
export async function syncLanguageFromServer(): Promise<void> {
  if (!isPaired()) return;
  const isSameServer = sameServerCheck();
  const shown = currentLanguage();
  const answer = await apiRequest('GET', '/settings/language').catch(() => undefined);
  // The user may have chosen another language meanwhile.
  if (answer && isSameServer() && shown === currentLanguage()) setLanguage(answer.language);
}
