import { Toast } from '~/shell/ui/feedback/Toast';
import type { MarkDone } from './useMarkDone';

/** How marking an item done went, with Undo where that is possible. */
export const MarkDoneToast = ({ of: { toast, dismiss }, floating }: { of: MarkDone; floating?: boolean }) =>
  toast && (
    <Toast floating={floating} failed={toast.failed} onUndo={toast.undo} onDismiss={dismiss}>
      {toast.text}
    </Toast>
  );
