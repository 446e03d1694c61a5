import { autoRenameSession, renameSession } from '~/core/api/conversations/conversations';
import { isBridgedSession } from '~/core/model/ids';
import type { RowFields } from '~/core/sessions/rows/rowChanges';
import { formatSentence } from '~/i18n/formatSentence';
import { translate } from '~/i18n/runtime';
import { type ActionResult, attempt } from './attempt';

/** A server's reason as a sentence of its own. */
export function whySentence(why: string): string {
  const words = why.trim();
  return words && formatSentence(`${words[0]?.toUpperCase()}${words.slice(1)}`);
}

/** A row's own title, in place of the one that its lists have. */
export const titled = (title: string): RowFields => (title ? { title, title_whole: undefined } : {});

/** Gives a thread a new name. Every list shows it at once. */
export async function renameThread(session: string, wanted: string): Promise<ActionResult> {
  const name = wanted.trim();
  if (!name && !isBridgedSession(session)) return { ok: false, message: translate('thread.nameEmpty') };
  return attempt({
    session,
    show: titled(name),
    send: () => renameSession(session, name),
    keep: ({ title }) => titled(title || name),
    say({ title, terminal, why }) {
      const reason = (title || name) && !terminal ? whySentence(why) : '';
      if (reason) return translate('thread.renamedWhy', { why: reason });
      return { ok: true, message: translate('thread.renamed'), showsInLists: true };
    },
    failed: 'thread.notRenamed',
  });
}

/** Asks the server to generate a name from the conversation. */
export const autoRenameThread = (session: string): Promise<ActionResult> =>
  attempt({
    session,
    send: () => autoRenameSession(session),
    keep: ({ title }) => titled(title),
    say: ({ title }) => ({
      ok: true,
      message: title ? translate('thread.renamedTo', { title }) : translate('thread.renamed'),
      showsInLists: true,
    }),
    failed: 'thread.notRenamed',
  });
