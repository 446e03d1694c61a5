import { autoRenameSession, renameSession } from '~/core/api/conversations/conversations';
import { isBridgedSession } from '~/core/sessions/ids';
import { renameCachedSession } from '~/core/sessions/knownSessions';
import { clearPendingTitle, setPendingTitle } from '~/core/sessions/titles';
import { translate } from '~/i18n/runtime';
import { type ActionResult, attempt } from './attempt';

/** A server's reason as a sentence of its own. */
export function whySentence(why: string): string {
  const words = why.trim().replace(/\.$/, '');
  return words && `${words[0]?.toUpperCase()}${words.slice(1)}.`;
}

function keepTitle(session: string, title: string): void {
  if (title) renameCachedSession(session, title);
}

/** Gives a thread a new name. Every list shows it at once. */
export async function renameThread(session: string, wanted: string): Promise<ActionResult> {
  const name = wanted.trim();
  if (!name && !isBridgedSession(session)) return { ok: false, message: translate('thread.nameEmpty') };
  if (name) setPendingTitle(session, name);
  return attempt({
    about: `title ${session}`,
    async send() {
      const answer = await renameSession(session, name);
      // Keep it even if a newer rename is pending: if that one is refused, this name applies.
      keepTitle(session, answer.title || name);
      return answer;
    },
    keep({ title }) {
      if (title && title !== name) setPendingTitle(session, title);
    },
    undo: () => clearPendingTitle(session),
    say({ title, terminal, why }) {
      const reason = (title || name) && !terminal ? whySentence(why) : '';
      return reason ? translate('thread.renamedWhy', { why: reason }) : translate('thread.renamed');
    },
    failed: 'thread.notRenamed',
  });
}

/** Asks the server to generate a name from the conversation. */
export const autoRenameThread = (session: string): Promise<ActionResult> =>
  attempt({
    // A separate key from a manual rename, whose pending title must still roll back if both fail.
    about: `auto title ${session}`,
    send: () => autoRenameSession(session),
    keep({ title }) {
      if (title) setPendingTitle(session, title);
      keepTitle(session, title);
    },
    say: ({ title }) => (title ? translate('thread.renamedTo', { title }) : translate('thread.renamed')),
    failed: 'thread.notRenamed',
  });
