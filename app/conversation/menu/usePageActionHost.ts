import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useTranslate } from '~/i18n/runtime';
import { actionToast } from '~/sessions/menu/actionToast';
import type { ActionOutcome } from '~/sessions/menu/rowTarget';
import { type ThreadAction, threadActions } from '~/sessions/menu/threadActions';
import { type ActionHost, type ActionTarget, resultNote } from '~/sessions/menu/threadCommands';
import { isBubble } from '~/shell/bubble/bubble';

/** A bubble has no list to go back to, so it stays on its thread unless that can no longer be read. */
const leavesPage = (action: ThreadAction) => threadActions[action].closesPage && (action === 'seal' || !isBubble());

/** The page's thread as the target of actions, and the page as their host. */
export function usePageActionHost(): { target: ActionTarget; host: ActionHost } {
  const t = useTranslate();
  const {
    session,
    thread,
    title,
    row,
    state,
    closed,
    sealed,
    navigate,
    showNote,
    begin: beginChange,
    follow,
  } = useThreadPage();

  const begin = (action: ThreadAction, isUndo: boolean) => {
    const followed = follow();
    const report = beginChange(isUndo ? title : undefined);
    // Its Undo has been pressed.
    if (isUndo) actionToast.set(undefined);
    // The list that has taken the page's place, or the next one, offers to take that back.
    const showInList = ({ ok, message: text, undo }: ActionOutcome) => {
      const next = text ? { text, failed: !ok, undo, report } : undefined;
      actionToast.set((shown) => (ok && shown?.failed ? shown : next));
      report(ok ? undefined : new Error(text));
    };
    return (result: ActionOutcome) => {
      const { ok } = result;
      if (!followed.isOpen() && (ok || isUndo)) return showInList(result);
      const note = resultNote(result);
      if (!ok) return showNote(note && { ...note, report });
      report();
      // Whoever writes on meanwhile stays with their words.
      if (!isUndo && leavesPage(action) && (action === 'seal' || followed.isAwaited())) {
        if (result.undo) showInList(result);
        return void navigate('/chats', { replace: true });
      }
      if (action === 'mark-unheard') thread.refresh();
      // The stream was refused while the thread was sealed, and its next retry may be far off.
      if (action === 'unseal') thread.restart();
      const usual = action === 'mark-unread' ? { text: t('thread.markedUnread') } : null;
      showNote(isUndo ? null : (note ?? usual));
    };
  };
  const live = state !== null && !closed && !sealed;
  return { target: { session, title, row, live }, host: { showNote, navigate, follow, begin } };
}
