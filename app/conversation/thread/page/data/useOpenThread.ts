import { useEffect, useEffectEvent } from 'react';
import { markSeen, setOpenThread } from '~/core/notices/seen';
import { markSession } from '~/core/sessions/changes/actions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';

/**
 * Registers the thread as the open one, keeps it marked as seen, and clears its unread mark. With an empty session it
 * does nothing: a docked thread must neither replace nor clear the page's own.
 */
export function useOpenThread(session: string, messages: number, row?: SessionRow): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is seen too
  useEffect(() => {
    if (!session) return;
    setOpenThread(session);
    markSeen(session);
  }, [session, messages]);
  useEffect(() => (session ? () => setOpenThread('') : undefined), [session]);

  // Only once: the user may mark it unread again while it is open.
  const isListed = row !== undefined;
  const markRead = useEffectEvent(() => {
    if (row?.marked_unread) void markSession(session, { unread: false });
  });
  useEffect(() => {
    if (session && isListed) markRead();
  }, [session, isListed]);
}
