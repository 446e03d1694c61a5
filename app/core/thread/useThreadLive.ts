import { useEffect, useState } from 'react';
import { onThreadServerChange } from '~/core/net/routing/threadServers';
import { pruneSends } from '~/core/sessions/sends/echoes';
import { type PendingSend, pendingSends } from '~/core/sessions/sends/sends';
import { useStore } from '~/lib/store';
import { LiveThread } from './LiveThread';
import { isBeingWritten, isReplyDue, isStopping } from './replyDue';
import type { ThreadContent } from './state';

export interface ThreadLive extends ThreadContent {
  /** The sends that no message echoes yet. */
  optimistic: PendingSend[];
  /** The agent is at work, or a reply is due. */
  isRunning: boolean;
  /** The user has stopped the agent, and it has not stopped yet. */
  isStopping: boolean;
  /** Sends, loads and marks on this thread. */
  thread: LiveThread;
}

export function isThreadRunning(view: ThreadContent): boolean {
  const isAtWork = view.state === 'working' || view.working !== null;
  return isAtWork || isBeingWritten(view) || view.awaiting || isReplyDue(view);
}

/** Rendering a thread's page takes less. */
const longestRenderMs = 10_000;

/** The thread whose view is about to show. */
let next: { thread: LiveThread; stop: () => void } | undefined;

/** Asks for a thread whose view is about to show. Rendering that takes as long as the answer. */
export function followNextThread(session: string): LiveThread {
  if (next?.thread.session === session) return next.thread;
  next?.stop();
  const thread = new LiveThread(session);
  next = { thread, stop: thread.start() };
  // The user may have turned back meanwhile.
  setTimeout(() => takeOver(thread)?.(), longestRenderMs);
  return thread;
}

/** Returns the function that stops the thread, unless its view already has that. */
function takeOver(thread: LiveThread): (() => void) | undefined {
  if (next?.thread !== thread) return undefined;
  const { stop } = next;
  next = undefined;
  return stop;
}

/** Keeps one thread live for as long as a view shows it. A view serves one thread: key it by the session. */
export function useThreadLive(session: string): ThreadLive {
  const [thread] = useState(() => followNextThread(session));
  useEffect(() => takeOver(thread) ?? thread.start(), [thread]);
  useEffect(() => onThreadServerChange(session, () => thread.restart()), [session, thread]);
  const view = useStore(thread.view);
  const sends = useStore(pendingSends(session));
  // A server may write the first message of a thread itself.
  const isShown = ({ aside, begins, text }: PendingSend) => aside !== true && !(begins && text === '');
  const shown = sends.every(isShown) ? sends : sends.filter(isShown);
  const optimistic = shown.length ? pruneSends(shown, view.messages) : shown;
  return { ...view, optimistic, isRunning: isThreadRunning(view), isStopping: isStopping(view), thread };
}
