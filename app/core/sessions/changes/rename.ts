import { autoRenameSession, renameSession } from '~/core/api/conversations/conversations';
import { renameCachedTarget } from '~/core/cache/lists';
import { errorText } from '~/core/net/apiError';
import { isBridgedSession } from '~/core/sessions/ids';
import { renameCachedSession } from '~/core/sessions/knownSessions';
import { clearPendingTitle, setPendingTitle } from '~/core/sessions/titles';
import { translate } from '~/i18n/runtime';
import type { ActionResult } from './attempt';

/** A server's reason as a sentence of its own. */
export function whySentence(why: string): string {
  const words = why.trim().replace(/\.$/, '');
  return words && `${words[0]?.toUpperCase()}${words.slice(1)}.`;
}

/** Gives a thread a new name. Every list shows it at once. */
export async function renameThread(session: string, wanted: string): Promise<ActionResult> {
  const name = wanted.trim();
  if (!name && !isBridgedSession(session)) return { ok: false, message: translate('thread.nameEmpty') };
  if (name) setPendingTitle(session, name);
  try {
    const { title, terminal, why } = await renameSession(session, name);
    const kept = title || name;
    if (kept && kept !== name) setPendingTitle(session, kept);
    if (kept) {
      renameCachedTarget(session, kept);
      renameCachedSession(session, kept);
    }
    const reason = kept && !terminal ? whySentence(why) : '';
    return {
      ok: true,
      message: reason ? translate('thread.renamedWhy', { why: reason }) : translate('thread.renamed'),
    };
  } catch (error) {
    clearPendingTitle(session);
    return { ok: false, message: translate('thread.notRenamed', { why: errorText(error) }) };
  }
}

/** Lets the server think of a name from what was said. */
export async function autoRenameThread(session: string): Promise<ActionResult> {
  try {
    const { title } = await autoRenameSession(session);
    if (!title) return { ok: true, message: translate('thread.renamed') };
    setPendingTitle(session, title);
    renameCachedTarget(session, title);
    renameCachedSession(session, title);
    return { ok: true, message: translate('thread.renamedTo', { title }) };
  } catch (error) {
    return { ok: false, message: translate('thread.notRenamed', { why: errorText(error) }) };
  }
}
