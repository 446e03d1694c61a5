/*
 * Renders a toast for as long as the heardUndo store holds a mark. Once an undo has failed, the
 * toast stays with the failure message but gets no undo handler, so dismissing is what remains.
 */
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { closeHeardUndo, heardUndo, undoLastMark } from './heardMarks';

/** Offers to take back the newest heard or unheard mark. */
export function HeardUndoToast() {
  const t = useTranslate();
  const mark = useStore(heardUndo);
  if (!mark) return null;
  const outcome = mark.unheardIds ? 'speech.markedUnheard' : 'speech.markedHeard';
  return (
    <Toast
      floating
      className="heard-undo"
      testId="heard-undo"
      failed={mark.failed}
      onUndo={mark.failed ? undefined : undoLastMark}
      onDismiss={closeHeardUndo}
    >
      {t(mark.failed ? 'speech.undoFailed' : outcome)}
    </Toast>
  );
}
