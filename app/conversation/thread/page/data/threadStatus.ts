import { effectiveState } from '~/core/sessions/reads/states';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import type { ThreadLiveState } from '~/core/thread/state';

/** A thread's state, as its page shows it. */
interface ThreadStatus {
  /** The agent's state, else "live" or "ended"; null while neither is known. */
  state: string | null;
  /** The thread does not run, and the next message starts it again. */
  closed: boolean;
}

interface Sources {
  live: Pick<ThreadLiveState, 'state' | 'background' | 'sessionLive' | 'live'>;
  row?: SessionRow;
  /** Its state in the last poll of all sessions. */
  listed?: string;
  /** This device has just ended the run. */
  ended: boolean;
}

/** Combines the sources of a thread's state: its own stream first, then the lists. */
export function threadStatus({ live: thread, row, listed, ended }: Sources): ThreadStatus {
  if (ended) return { state: 'ended', closed: true };
  const own = thread.state && thread.state !== 'ended' ? effectiveState(thread.state, thread.background) : undefined;
  const state = own ?? listed;
  const live = thread.sessionLive ?? Boolean(state || row?.live || thread.live);
  const closed = !live && (thread.sessionLive === false || row?.live === false);
  if (closed) return { state: state ?? 'ended', closed };
  return { state: state ?? (live ? 'live' : null), closed };
}
