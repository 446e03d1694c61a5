import { Toast } from '~/shell/ui/feedback/Toast';
import type { WatchWriter } from './useWatchWriter';

/** How the last write went. It floats, since the key that was pressed may be far down the list or in a sheet. */
export function WatchToast({ writer: { action, toast, busy } }: { writer: WatchWriter }) {
  if (action.error) {
    return (
      <Toast floating failed testId="watch-error" onDismiss={() => action.setNote()}>
        {action.error.message}
      </Toast>
    );
  }
  if (!toast) return null;
  return (
    <Toast floating testId="watch-done" undoTestId="watch-undo" onUndo={busy ? undefined : toast.undo}>
      {toast.text}
    </Toast>
  );
}
