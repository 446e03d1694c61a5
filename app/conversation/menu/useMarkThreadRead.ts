/*
 * Builds the callback that clears the two unread states of the page's thread together: its
 * messages, and the mark kept on its row. Each step shows its own failure as a note and yields a
 * falsy result, so the confirmation depends on both.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { useReadMarks } from '~/conversation/voice/marks/readReceipts';
import { markWholeThreadHeard } from '~/conversation/voice/marks/useHeardMarks';
import { errorText } from '~/core/net/apiError';
import { markSession } from '~/core/sessions/changes/actions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';

/** Returns the menu's "Mark read". It confirms only when every step has succeeded. */
export function useMarkThreadRead(): () => Promise<void> {
  const t = useTranslate();
  const { session, thread, row, showNote } = useThreadPage();
  const { markRead } = useReadMarks();

  const fail = (error: unknown) => showNote({ text: t('thread.read.failed', { why: errorText(error) }), failed: true });

  // Without a mark there is nothing to send, and that counts as success.
  async function clearUnreadMark(): Promise<boolean> {
    if (!row?.marked_unread) return true;
    const { ok, message } = await markSession(session, { unread: false });
    if (!ok) showNote({ text: message, failed: true });
    return ok;
  }

  return async () => {
    showNote(null);
    // The steps start together, and a falsy result of one does not stop the other.
    const steps = await Promise.all([
      isRoom(row) ? markRead() : markWholeThreadHeard(session, thread, fail),
      clearUnreadMark(),
    ]);
    if (steps.every(Boolean)) showNote({ text: t('thread.markedRead') });
  };
}
