import * as v from 'valibot';
import { type FollowState, fetchFollowState, followState, stopFollowing } from '~/core/api/devices/stage';
import { ApiError } from '~/core/model/apiError';
import { openFollowStream } from '~/core/net/events';
import { startPoller } from '~/lib/async/poller';
import { sleep } from '~/lib/time';

type Take = (record: FollowState) => void;

const refusedMs = 10 * 60_000;
const reopenMs = 3_000;

let stopping: Promise<unknown> = Promise.resolve();

/** Tells the server that this device has stopped mirroring. The next poll waits for this request. */
export function sendStopMirroring(): void {
  stopping = stopFollowing().catch(() => {});
}

/** Polls whether this device should mirror another or show the stage. Returns an unsubscribe function. */
export function pollRecords(take: Take, everyMs: number): () => void {
  let wait = everyMs;

  async function ask(signal: AbortSignal): Promise<void> {
    try {
      await stopping;
      const record = await fetchFollowState(signal);
      wait = everyMs;
      if (!signal.aborted) take(record);
    } catch (error) {
      // The server does not support mirroring, or no longer knows this device.
      const isRefused = error instanceof ApiError && [401, 404].includes(error.status);
      wait = isRefused ? refusedMs : everyMs;
    }
  }

  return startPoller(ask, () => wait).stop;
}

/** Streams the mirrored device's view changes. Returns an unsubscribe function. */
export function streamRecords(take: Take): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  const onFollow = (data: unknown) => {
    const record = v.safeParse(followState, data);
    if (record.success && !signal.aborted) take(record.output);
  };

  async function listen(): Promise<void> {
    while (!signal.aborted) {
      await openFollowStream({ onFollow }, signal).catch(() => {});
      await sleep(reopenMs, signal);
    }
  }

  void listen();
  return () => ended.abort();
}
