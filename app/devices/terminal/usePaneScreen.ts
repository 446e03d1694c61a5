import { useEffect, useState } from 'react';
import { fetchPaneScreen, type PaneScreen } from '~/core/api/server/panes';
import { errorText } from '~/core/net/apiError';
import { startPoller } from '~/lib/async/poller';
import { sameJson } from '~/lib/data/records';

const pollMs = 1_500;

/**
 * Polls a terminal's screen until its command ends. An unchanged screen keeps its identity. `error` is why the last poll
 * failed.
 */
export function usePaneScreen(pane: string, at?: string) {
  const [screen, setScreen] = useState<PaneScreen>();
  const [error, setError] = useState('');

  useEffect(() => {
    const controller = new AbortController();
    const { signal } = controller;
    let failed = false;
    const show = (next: PaneScreen) => {
      if (signal.aborted) return;
      failed = false;
      setScreen((shown) => (sameJson(shown, next) ? shown : next));
      setError('');
      if (next.done) poller.stop();
    };
    const fail = (failure: unknown) => {
      failed = true;
      if (!signal.aborted) setError(errorText(failure));
    };
    // The page is hidden while the user signs in at the address that the command printed.
    const poller = startPoller(
      () => fetchPaneScreen(pane, { at, signal }).then(show, fail),
      () => (failed ? 2 * pollMs : pollMs),
      { whileHidden: true },
    );
    return () => {
      controller.abort();
      poller.stop();
    };
  }, [pane, at]);

  return { screen, error };
}
