import { useStore } from '~/lib/store';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Toast } from '~/shell/ui/feedback/Toast';
import { thrownAway } from './thrownAway';

/** Offers to bring back a recording or a photo that was thrown away beside a box. */
export function ThrownAwayToast({ draftKey }: { draftKey: string }) {
  const thrown = useStore(thrownAway);
  if (thrown?.draftKey !== draftKey) return null;
  const undo = () => {
    thrownAway.set(null);
    thrown.undo();
  };
  return (
    <div onPointerDownCapture={keepFocus}>
      <Toast testId="thrown-away-toast" onUndo={undo}>
        {thrown.name}
      </Toast>
    </div>
  );
}
