import { useEffect } from 'react';
import { afterVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import type { ListActions } from './ListActions';

const undoMs = 6_000;

/** How the last action went, in the dock, where it shows however far the list is scrolled. One that offers Undo goes away by itself. */
export function ListToast({ actions }: { actions: ListActions }) {
  const toast = useStore(actions.toast);
  useEffect(() => {
    if (!toast?.undo || toast.failed) return;
    return afterVisible(undoMs, actions.clearToast);
  }, [toast, actions]);
  if (!toast) return null;
  return (
    <Toast
      className="list-toast"
      failed={toast.failed}
      onUndo={toast.undo}
      onDismiss={actions.clearToast}
      testId="list-toast"
    >
      {toast.text}
    </Toast>
  );
}
