import { useEffect } from 'react';
import { markSeen, setOpenThread } from '~/core/notices';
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

  const isMarked = Boolean(row?.marked_unread);
  useEffect(() => {
    if (isMarked) void markSession(session, { unread: false });
  }, [session, isMarked]);
}
