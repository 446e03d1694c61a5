import { useEffect, useEffectEvent } from 'react';
import { markSeen, setOpenThread } from '~/core/notices/seen';
import { markSession } from '~/core/sessions/changes/markSession';
import type { SessionRow } from '~/core/sessions/sessionRow';

/** Tells the rest of the app that the user has this thread before their eyes, and that its news are read. */
export function useOpenThread(session: string, messages: number, row?: SessionRow): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is seen too
  useEffect(() => {
    setOpenThread(session);
    markSeen(session);
  }, [session, messages]);
  useEffect(() => () => setOpenThread(''), []);

  // Only once: the user may mark it unread again while it is open.
  const isListed = row !== undefined;
  const markRead = useEffectEvent(() => {
    if (row?.marked_unread) void markSession(session, { unread: false });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another thread is read for itself
  useEffect(() => {
    if (isListed) markRead();
  }, [session, isListed]);
}
