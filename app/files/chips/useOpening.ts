import { useState } from 'react';

/** Opens something that takes a moment, once at a time, and tells how that stands. */
export function useOpening(open: () => Promise<void>) {
  const [state, setState] = useState<'idle' | 'opening' | 'failed'>('idle');
  const start = () => {
    if (state === 'opening') return;
    setState('opening');
    open().then(
      () => setState('idle'),
      () => setState('failed'),
    );
  };
  return [state, start] as const;
}
