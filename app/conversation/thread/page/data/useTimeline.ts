import { useState } from 'react';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import type { Approval } from '~/core/thread/messageTypes';
import type { ThreadLive } from '~/core/thread/useThreadLive';

/** A thread's timeline items, and a function that hides a message at once. */
export function useTimeline(session: string, live: ThreadLive, sealed: boolean, approval: Approval | null) {
  const [timeline] = useState(() => new TimelineBuilder());
  const [hidden, setHidden] = useState<ReadonlySet<string>>(() => new Set());
  const messages = hidden.size ? live.messages.filter(({ id }) => !hidden.has(id)) : live.messages;
  const items = timeline.build({
    session,
    messages: sealed ? [] : messages,
    approval,
    live: live.live,
    liveId: live.liveId,
    optimistic: live.optimistic,
    dock: true,
    retracted: live.retracted,
  });
  return { items, hideMessage: (id: string) => setHidden((now) => new Set([...now, id])) };
}
