/*
 * Lets the user name a thread by hand or, unless its session is a bridged one, have it named
 * automatically. Both ways end in the same `finish`.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { autoRenameThread, renameThread } from '~/core/sessions/changes/rename';
import { isBridgedSession } from '~/core/sessions/ids';
import { RenameSheet } from '~/sessions/naming/RenameSheet';

/** Renames the page's thread and reports the outcome in the status note. */
export default function RenameThread({ onClose }: ThreadSheetProps<'rename'>) {
  const { session, title, showNote } = useThreadPage();
  const local = isBridgedSession(session);
  // Receives a rename that has already started, so the sheet closes at once and the note follows
  // when the result arrives.
  const finish = async (renaming: Promise<ActionResult>) => {
    onClose();
    const { ok, message } = await renaming;
    showNote({ text: message, failed: !ok });
  };
  return (
    <RenameSheet
      title={title}
      local={local}
      onSave={(name) => finish(renameThread(session, name))}
      onAuto={local ? undefined : () => finish(autoRenameThread(session))}
      onClose={onClose}
    />
  );
}
