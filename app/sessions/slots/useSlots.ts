/*
 * Polls a server's run slots every 15 seconds and returns the latest report, which is kept
 * together with the server it came from.
 */
import { useState } from 'react';
import { fetchRunSlots, type SlotsReport } from '~/core/api/conversations/conversations';
import { usePoller } from '~/lib/async/poller';

const slotsPollMs = 15_000;

/** A server's run slots, the current one's by default; undefined until it has answered. */
export function useSlots(enabled = true, server: string | null = null): SlotsReport | undefined {
  const [last, setLast] = useState<{ server: string | null; report: SlotsReport }>();
  const poll = async (signal: AbortSignal) => {
    const report = await fetchRunSlots(signal, server);
    // A request may still resolve after its abort, and its answer must not replace a newer one.
    if (!signal.aborted) setLast({ server, report });
  };
  usePoller(poll, () => slotsPollMs, { enabled, restart: [server], whileHidden: true });
  // After a change of server, the old report is held back until the new server answers.
  return last?.server === server ? last.report : undefined;
}
