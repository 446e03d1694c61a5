import type { NavigateFunction } from 'react-router';
import { sessionActions } from '~/core/sessions/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import type { ThreadAction } from '~/core/sessions/menu/threadActions';
import { type TextKey, translate } from '~/i18n/runtime';
import { isBubble } from '~/shell/bubble/bubble';
import type { StatusNote } from '~/shell/notices/useStatusNote';

interface Deed {
  run: (session: string) => Promise<ActionResult>;
  /** Said while it is under way. */
  begun?: TextKey;
  /** Said of it where the action itself says nothing. */
  done?: TextKey;
  /** The thread is put away: its page gives way to the chats. A bubble shows nothing else, and stays where it can. */
  leaves?: 'always' | 'outside bubbles';
}

const { mark, markRead, archive, exit, exitAndArchive, seal } = sessionActions;

/** What is done at a press. Every other action asks the user for something first. */
const deeds: Partial<Record<ThreadAction, Deed>> = {
  top: { run: (session) => mark(session, { top: true }) },
  untop: { run: (session) => mark(session, { top: false }) },
  'mark-unread': { run: (session) => mark(session, { unread: true }), done: 'thread.markedUnread' },
  'mark-read': { run: markRead, done: 'thread.markedRead' },
  exit: { run: exit, leaves: 'outside bubbles' },
  'exit-archive': { run: exitAndArchive, leaves: 'outside bubbles' },
  archive: { run: (session) => archive(session, true), leaves: 'outside bubbles' },
  unarchive: { run: (session) => archive(session, false) },
  seal: { run: (session) => seal(session, true), begun: 'threads.sealing', leaves: 'always' },
  unseal: { run: (session) => seal(session, false), begun: 'threads.unsealing' },
};

export const runsAtOnce = (action: ThreadAction) => action in deeds;

interface ActionDeps {
  session: string;
  showNote: (note: StatusNote | null) => void;
  navigate: NavigateFunction;
}

/** Does to a thread what its menu offers, and tells on its page how that went. */
export async function runThreadAction(action: ThreadAction, { session, showNote, navigate }: ActionDeps) {
  const deed = deeds[action];
  if (!deed) return;
  showNote(deed.begun ? { text: translate(deed.begun) } : null);
  const { ok, message } = await deed.run(session);
  if (ok && deed.leaves && (deed.leaves === 'always' || !isBubble())) return void navigate('/chats', { replace: true });
  const text = message || (deed.done ? translate(deed.done) : '');
  showNote(text ? { text, failed: !ok } : null);
}
