import { useEffect, useEffectEvent } from 'react';
import type { Action } from '~/lib/async/useAction';
import { afterVisible } from '~/lib/dom/visibility';
import { Toast } from '~/shell/ui/feedback/Toast';

const successMs = 6_000;

/** How a page's last action went, in view wherever the page is scrolled to. A success goes away; a failure stays. */
export function ActionToast({ of: { error, note, busy, setNote } }: { of: Action }) {
  const clear = useEffectEvent(() => setNote());
  useEffect(() => {
    if (!note || busy) return;
    return afterVisible(successMs, () => clear());
  }, [note, busy]);

  const text = error?.message ?? note;
  if (!text) return null;
  return (
    <Toast floating failed={error !== undefined} testId="page-note" onDismiss={() => setNote()}>
      {text}
    </Toast>
  );
}
