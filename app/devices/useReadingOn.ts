import { useState } from 'react';
import { usePoller } from '~/lib/async/poller';
import type { Load } from '~/lib/async/useLoad';
import { steadyNow } from '~/lib/time';

const everyMs = 4_000;
const forMs = 30_000;

/**
 * Returns a function that reads a list again and again for half a minute, because something new may show late there. The
 * last time is just after that, when the list counts, whatever was expected of it (`changesOver`).
 */
export function useReadingOn({ loading, reload }: Pick<Load<unknown>, 'loading' | 'reload'>): () => void {
  const [since, setSince] = useState<number>();
  const read = async () => {
    if (loading || since === undefined) return;
    if (steadyNow() - since > forMs) setSince(undefined);
    reload();
  };
  usePoller(read, () => everyMs, { enabled: since !== undefined });
  return () => setSince(steadyNow());
}
