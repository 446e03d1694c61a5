/*
 * Shows undo toasts for one box, fed by two module-level stores that hold one entry each at most.
 * An entry carries the draft key of the box it came from, and only a box with that key shows it.
 */
import { thrownAway } from '~/composer/attach/thrownAway';
import { clearedBox, undoClear } from '~/composer/draft/clearedBox';
import { quoteOf } from '~/core/model/sharedFiles';
import { useStore } from '~/lib/store';
import { clip, collapseSpaces } from '~/lib/text';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Toast } from '~/shell/ui/feedback/Toast';

const maxQuoteLength = 32;

/** Offers to bring back what was cleared from a box, and a recording or a photo that was thrown away beside it. */
export function UndoToasts({ draftKey }: { draftKey: string }) {
  const cleared = useStore(clearedBox);
  const thrown = useStore(thrownAway);
  if (cleared?.draftKey !== draftKey && thrown?.draftKey !== draftKey) return null;
  const bringBack = () => {
    // The store is emptied before `undo` runs, so whatever `undo` may put there stays. `thrown`
    // still holds the entry from this render.
    thrownAway.set(null);
    thrown?.undo();
  };
  return (
    <div onPointerDownCapture={keepFocus}>
      {cleared?.draftKey === draftKey && (
        <Toast testId="cleared-toast" onUndo={() => undoClear(cleared)}>
          <q>{clip(collapseSpaces(quoteOf(cleared.text)), maxQuoteLength)}</q>
        </Toast>
      )}
      {thrown?.draftKey === draftKey && (
        <Toast testId="thrown-away-toast" onUndo={bringBack}>
          {thrown.name}
        </Toast>
      )}
    </div>
  );
}
