import * as v from 'valibot';
import { type NewChatChoices, newChatChoices } from '~/core/model/newChatChoices';
import { newChatPath } from '~/core/net/links/newChatPath';
import { serverOf } from '~/core/net/routing/threadServers';
import { openPath } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { hasSeveralServers } from '~/core/sessions/reads/across';
import { withoutEnd } from '~/lib/text';

/** Whether the user is still on the new-chat screen. */
export const isOnNewChat = () => withoutEnd(openPath(), '/') === '/new';

/** Where a new chat begins beside a thread: on the same server, which may not be the current one by then. */
export const newChatBeside = (session: string, cwd = ''): string =>
  newChatPath({ cwd: cwd || undefined, server: hasSeveralServers() && serverOf(session) });

/** What the words of such a chat are for, until its screen is open. */
export const choicesBeside = (session: string, cwd = ''): NewChatChoices =>
  v.parse(newChatChoices, { server: serverOf(session), linkedFolder: cwd, form: { folder: cwd || undefined } });

/** The way to such a chat with words from the thread. They wait beside its box until its screen has them. */
export function newChatWith(text: string, session: string, cwd = '') {
  const kept = boxOf(newChatDraftKey).keep({ text, choices: choicesBeside(session, cwd) });
  return { path: newChatBeside(session, cwd), state: { carry: { text, at: Date.now(), kept } } };
}
