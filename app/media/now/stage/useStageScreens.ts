import { useEffect, useState } from 'react';
import { fetchStageDevices, type StageScreen } from '~/core/api/devices/stage';
import { startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';

const pollMs = 15_000;

interface StageScreens {
  /** This device's id. */
  self?: string;
  /** Undefined until the first answer. */
  screens?: StageScreen[];
  error?: Error;
}

/** Polls the other paired devices while `enabled`. */
export function useStageScreens(enabled: boolean) {
  const [state, setState] = useState<StageScreens>({});
  const [round, setRound] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round restarts the loop
  useEffect(() => {
    if (!enabled) return;
    const poll = (signal: AbortSignal) =>
      fetchStageDevices(signal).then(
        (answer) => signal.aborted || setState(answer),
        (failure) => signal.aborted || setState((last) => ({ ...last, error: toError(failure) })),
      );
    return startPoller(poll, () => pollMs).stop;
  }, [enabled, round]);

  const patch = (id: string, fields: Partial<StageScreen>) =>
    setState((last) => ({
      ...last,
      screens: last.screens?.map((one) => (one.id === id ? { ...one, ...fields } : one)),
    }));
  return { ...state, patch, again: () => setRound((last) => last + 1) };
}
