/*
 * Turns a picked menu action into its effect on the open thread. The returned function first
 * refuses actions that need a row when there is none, then opens the action's sheet or closes the
 * open one, and then runs the action. Handlers that need the page itself, such as its messages or
 * the bubble, take precedence over the shared commands.
 */
import { useThreadPage } from '~/conversation/context/pageContext';
import { useReadMarks } from '~/conversation/voice/marks/readReceipts';
import { markWholeThreadHeard, unheardReplies } from '~/conversation/voice/marks/useHeardMarks';
import { errorText } from '~/core/model/apiError';
import { openBubble, openInFullApp } from '~/core/native/notify/bubbles';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverOf } from '~/core/net/routing/threadServers';
import { markThread } from '~/core/sessions/changes/actions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { opensSheet, type ScreenAction, type ThreadAction, threadActions } from '~/sessions/menu/threadActions';
import { threadCommands } from '~/sessions/menu/threadCommands';
import { isBubble } from '~/shell/bubble/bubble';
import { useGoBack } from '~/shell/nav/back/goBack';
import { markHeard } from '~/speech/store/heardMarks';
import { usePageActionHost } from './usePageActionHost';

/** Returns the menu's "Mark read". It confirms only when every step has succeeded. */
function useMarkThreadRead(): () => Promise<void> {
  const t = useTranslate();
  const { session, thread, row, showNote } = useThreadPage();
  const { markRead } = useReadMarks();

  const fail = (error: unknown) => showNote({ text: t('thread.read.failed', { why: errorText(error) }), failed: true });

  // Resolves to true when the row has no mark, so that a thread with only unheard messages can
  // still be confirmed as read.
  async function clearUnreadMark(): Promise<boolean> {
    if (!row?.marked_unread) return true;
    const { ok, message } = await markThread(session, { unread: false });
    if (!ok) showNote({ text: message, failed: true });
    return ok;
  }

  return async () => {
    showNote(null);
    // Both run at once and report their own failures. One success and one failure therefore leaves
    // the failure note standing, without a confirmation over it.
    const steps = await Promise.all([
      isRoom(row) ? markRead() : markWholeThreadHeard(session, thread, fail),
      clearUnreadMark(),
    ]);
    if (steps.every(Boolean)) showNote({ text: t('thread.markedRead') });
  };
}

/** Returns a function that performs an action of the thread's menu, or opens its sheet. */
export function useRunThreadAction(): (action: ThreadAction) => void {
  const t = useTranslate();
  const goBack = useGoBack();
  const { session, thread, title, row, showNote, openSheet } = useThreadPage();
  const { target, host } = usePageActionHost();
  const markRead = useMarkThreadRead();

  // Inside a bubble the same action goes the other way and opens the thread in the full app.
  // Elsewhere the page goes back only after the bubble has opened; a refusal for lack of
  // permission gets a sheet that explains it, any other outcome a note.
  async function toggleBubble() {
    if (isBubble()) return void openInFullApp(threadPath(session));
    const outcome = await openBubble(session, title, isRoom(row));
    if (outcome === 'ok') goBack();
    else if (outcome === 'not_allowed') openSheet({ name: 'bubbleBlocked' });
    else showNote({ text: t('thread.bubbleFailed'), failed: true });
  }

  function markRepliesHeard() {
    // Read at the press, not at render, because messages can change without a render.
    const unheard = unheardReplies(thread.view.get().messages, isRoom(row));
    return markHeard(unheard, () => thread.refresh(), serverOf(session));
  }

  const commands = threadCommands(target, host);
  // An action that is missing here, or undefined like `select`, falls through to `commands.run`.
  const own: Record<ScreenAction, (() => unknown) | undefined> & Partial<Record<ThreadAction, () => unknown>> = {
    bubble: toggleBubble,
    'mark-heard': markRepliesHeard,
    'mark-read': markRead,
    select: undefined,
  };
  return (action) => {
    const { withoutRow } = threadActions[action];
    if (withoutRow && !row) return showNote({ text: t(withoutRow), failed: true });
    // Passing null closes whatever sheet the action was picked from. This comes before the action
    // runs, so a sheet that the action itself opens, such as `bubbleBlocked`, is not closed again.
    openSheet(opensSheet(action) ? { name: 'action', action } : null);
    void (own[action] ?? commands.run)(action);
  };
}
