/*
 * Feeds the visibility sheet with the thread's shares and the "in view" actions of its menu, and
 * runs the picked one through the shared runner. Rooms also get the read receipt items.
 */
import { usePageActionHost } from '~/conversation/menu/usePageActionHost';
import { useRunThreadAction } from '~/conversation/menu/useRunThreadAction';
import { useThreadActions } from '~/conversation/menu/useThreadActions';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { ReadReceiptItems } from '~/conversation/voice/marks/ReadReceiptItems';
import { isRoom } from '~/core/sessions/rowKinds';
import { useThreadShares } from '~/sessions/actions/threadCommands';
import { InViewSheet } from '~/sessions/menu/InViewSheet';
import { openChatMenu } from '~/shell/nav/openChatMenu';

/** The visibility actions of the page's thread. Back leads to the menu that opened them. */
export default function InViewHost({ onClose }: ThreadSheetProps<'inView'>) {
  const { target } = usePageActionHost();
  const shares = useThreadShares(target);
  const listActions = useThreadActions();
  const runThreadAction = useRunThreadAction();
  // Closes this sheet first, then opens the chat menu, so the two do not overlap.
  const back = () => {
    onClose();
    openChatMenu();
  };
  // Only an explicit false in mark_carried sets markHereOnly; a missing row or field does not.
  return (
    <InViewSheet
      title={target.title}
      items={listActions().inView}
      markHereOnly={target.row?.mark_carried === false}
      shares={shares}
      onPick={runThreadAction}
      onBack={back}
      onClose={onClose}
    >
      {isRoom(target.row) && <ReadReceiptItems onClose={onClose} />}
    </InViewSheet>
  );
}
