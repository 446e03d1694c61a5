import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useReadMarks } from '~/conversation/voice/marks/readReceipts';
import { markWholeThreadHeard } from '~/conversation/voice/marks/useHeardMarks';
import { markSession } from '~/core/sessions/changes/markSession';
import { isRoom } from '~/core/sessions/rowKinds';
import { useTranslate } from '~/i18n/runtime';

/** Returns the menu's "Mark read". It confirms only when every step has succeeded. */
export function useMarkThreadRead(): () => Promise<void> {
  const t = useTranslate();
  const { session, thread, row, showNote } = useThreadPage();
  const { markRead } = useReadMarks();

  async function clearUnreadMark(): Promise<boolean> {
    if (!row?.marked_unread) return true;
    const { ok, message } = await markSession(session, { unread: false });
    if (!ok) showNote({ text: message, failed: true });
    return ok;
  }

  return async () => {
    showNote(null);
    const steps = await Promise.all([
      isRoom(row) ? markRead() : markWholeThreadHeard(session, thread),
      clearUnreadMark(),
    ]);
    if (steps.every(Boolean)) showNote({ text: t('thread.markedRead') });
  };
}
