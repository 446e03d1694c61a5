import { useState } from 'react';
import { fetchStageDevices, type StageScreen } from '~/core/api/devices/stage';
import { usePoller } from '~/lib/async/poller';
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
  const poller = usePoller(
    (signal) =>
      fetchStageDevices(signal).then(
        (answer) => signal.aborted || setState(answer),
        (failure) => signal.aborted || setState((last) => ({ ...last, error: toError(failure) })),
      ),
    () => pollMs,
    { enabled },
  );

  /** Shows what the user changed, in place of anything that was polled before. */
  const patch = (id: string, fields: Partial<StageScreen>) => {
    poller.restart();
    setState((last) => ({
      ...last,
      screens: last.screens?.map((one) => (one.id === id ? { ...one, ...fields } : one)),
    }));
  };
  return { ...state, patch, again: poller.runAgain };
}
