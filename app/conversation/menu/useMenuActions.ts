import { useThreadPage } from '~/conversation/context/pageContext';
import { useReadMarks } from '~/conversation/voice/marks/readReceipts';
import { unheardReplies } from '~/conversation/voice/marks/useHeardMarks';
import { useBubblesAvailable } from '~/core/native/notify/bubbles';
import { useFeature, useThreadServer } from '~/core/net/features/featureHooks';
import { canRename } from '~/core/phone/sync/localServer';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { rowFacts } from '~/sessions/menu/rowTarget';
import { threadActionList } from '~/sessions/menu/threadActions';
import { usePageActionHost } from './usePageActionHost';

/**
 * Returns a function that lists the actions of the page's thread. Call it when a menu opens: some of what it reads, such
 * as the messages, does not cause a render.
 */
export function useMenuActions() {
  const { session, thread, row, sealed } = useThreadPage();
  const { live } = usePageActionHost().target;
  const canFloat = useBubblesAvailable();
  const isElsewhere = useThreadServer(session) !== null;
  const canMute = useFeature('mute');
  const canMarkHeard = useFeature('mark_heard_ids');
  const canMarkUnheard = useFeature('mark_thread_unheard');
  const { showsMarkRead } = useReadMarks();
  const shown = row ?? { session, title: '' };
  const facts = {
    ...rowFacts({ row: shown, rooms: [shown] }),
    live,
    sealed,
    // Above the messages stands a key for that.
    movePending: false,
    top: row && Boolean(row.top),
    unread: row && (row.marked_unread === true || showsMarkRead),
    canMute,
    canRename: canRename(session),
    bubble: canFloat && !isElsewhere,
    inList: false,
    onAgentPage: !isRoom(row),
  };

  function heardAction() {
    const hasUnheard = unheardReplies(thread.view.get().messages, isRoom(row)).length > 0;
    if (hasUnheard) return canMarkHeard ? 'mark-heard' : undefined;
    return canMarkUnheard ? 'mark-unheard' : undefined;
  }

  return () => threadActionList({ ...facts, heardAction: heardAction() });
}
