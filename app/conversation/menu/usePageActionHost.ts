import { useThreadPage } from '~/conversation/context/pageContext';
import { actionToast, beginToast } from '~/sessions/menu/actionToast';
import type { ActionOutcome } from '~/sessions/menu/rowTarget';
import { type ThreadAction, threadActions } from '~/sessions/menu/threadActions';
import { type ActionHost, type ActionTarget, resultNote } from '~/sessions/menu/threadCommands';
import { isBubble } from '~/shell/bubble/bubble';

/** The page's thread as the target of actions, and the page as their host. */
export function usePageActionHost(): { target: ActionTarget; host: ActionHost } {
  const { session, thread, title, row, state, closed, sealed, showNote, begin: beginChange, follow } = useThreadPage();

  const begin = (action: ThreadAction, isUndo: boolean) => {
    const followed = follow();
    const report = beginChange(isUndo ? title : undefined);
    // Its Undo has been pressed.
    if (isUndo) actionToast.set(undefined);
    // The list that has taken the page's place, or the next one, offers to take that back.
    const showInList = beginToast(report, title);
    const { closesPage, restartsStream } = threadActions[action];
    return (result: ActionOutcome) => {
      const { ok } = result;
      if (!followed.isOpen() && (ok || isUndo)) return showInList(result, result.undo);
      const note = resultNote(result);
      if (!ok) return showNote(note && { ...note, report });
      report.worked();
      // Whoever writes on meanwhile stays with their words, and a bubble has no list to go back to.
      if (!isUndo && closesPage && !isBubble() && followed.isAwaited()) {
        if (result.undo) showInList(result, result.undo);
        return followed.goTo({ path: '/chats', replace: true });
      }
      if (restartsStream) thread.restart();
      else thread.refresh();
      showNote(isUndo ? null : note);
    };
  };
  const live = state !== null && !closed && !sealed;
  return { target: { session, title, row, live }, host: { showNote, follow, begin } };
}
