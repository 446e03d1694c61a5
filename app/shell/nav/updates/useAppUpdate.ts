import { useEffect, useState } from 'react';
import { type AppUpdateStatus, followAppUpdate } from '~/core/native/shell/appUpdate';
import { useTimedState } from '~/lib/useTimedState';

/** The update status of the app and its companion, while `active`; null in a browser. */
export function useAppUpdate(active: boolean): AppUpdateStatus | null {
  const [status, setStatus] = useState<AppUpdateStatus | null>(null);
  useEffect(() => (active ? followAppUpdate(setStatus) : undefined), [active]);
  return status;
}

const startingMs = 20_000;

/** Whether an update was requested and the phone has not yet confirmed its start. */
export function useUpdateStarting(state: string) {
  const [on = false, hold] = useTimedState<true>(startingMs);
  const [before, setBefore] = useState(state);
  if (state !== before) {
    setBefore(state);
    if (['downloading', 'installing', 'failed'].includes(state)) hold();
  }
  return { on, start: () => hold(true), stop: () => hold() };
}
