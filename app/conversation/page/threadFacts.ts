import { useEffect, useEffectEvent } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import { setNativeHeader } from '~/core/native/surfaces/header';
import { unmarkOpened } from '~/core/sessions/changes/tellRead';
import { effectiveState, useSessionStates } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { noteShown, setOpenThread } from '~/core/sessions/seen/seen';
import type { ThreadContent } from '~/core/thread/state';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { own } from '~/lib/data/records';
import { useThreadRow } from './useThreadRow';

/**
 * Registers the thread as the open one, keeps it marked as seen, and clears its unread mark. With an empty session it
 * does nothing: a docked thread must neither replace nor clear the page's own.
 */
export function useOpenThread(session: string, live: ThreadLive, row?: SessionRow): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is seen too, and so is its end
  useEffect(() => {
    if (!session) return;
    setOpenThread(session);
    noteShown();
  }, [session, live.messages.length, live.isRunning, live.recap?.at]);
  useEffect(() => (session ? () => setOpenThread('') : undefined), [session]);

  // Only once: the user may mark it unread again while it is open.
  const isListed = row !== undefined;
  const markRead = useEffectEvent(() => {
    if (row?.marked_unread) void unmarkOpened(session);
  });
  useEffect(() => {
    if (session && isListed) markRead();
  }, [session, isListed]);
}

/** A thread's title: one the user has just set, else its stream's (`own`), else the first known of the others. */
export function useThreadTitle(session: string, own: string, others: (string | undefined)[], isPage: boolean): string {
  const { title } = useChanged({ session, title: own || others.find(Boolean) || session.slice(0, 8) });
  useEffect(() => {
    if (own && isPage) setNativeHeader(title);
  }, [own, title, isPage]);
  return title;
}

/** A thread's state, as its page shows it. */
interface ThreadStatus {
  /** The agent's state, else "live" or "ended"; null while neither is known. */
  state: string | null;
  /** The thread does not run, and the next message starts it again. */
  closed: boolean;
}

interface Sources {
  live: Pick<ThreadContent, 'state' | 'background' | 'sessionLive' | 'live' | 'awaiting'>;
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
  // A message has just started it again.
  if (closed && thread.awaiting) return { state: null, closed: false };
  if (closed) return { state: state ?? 'ended', closed };
  return { state: state ?? (live ? 'live' : null), closed };
}

/** A thread's kind and state, from its stream, the lists and this device's own changes. */
export function useThreadFacts(session: string, live: ThreadLive) {
  const row = useThreadRow(session);
  const { project, sealed } = useChanged({ session, project: live.project ?? row?.project, sealed: row?.sealed });
  const listed = own(useSessionStates(), session);
  const ended = useChanged<Pick<SessionRow, 'session' | 'live'>>({ session }).live === false;
  const harness = row?.harness ?? '';
  const hasAgent = !isRoom(row) && harness !== 'quick';
  const status = threadStatus({ live, row, listed, ended });
  return {
    row,
    /** The agent that works in the thread; empty while it is not known, or where there is none. */
    agent: hasAgent ? harness : '',
    hasAgent,
    project: project || undefined,
    sealed: live.sealed || sealed === true,
    /** This device has just ended the thread's run. */
    ended,
    ...status,
    // Only an agent's thread can end.
    state: isRoom(row) ? null : status.state,
  };
}
