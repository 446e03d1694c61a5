/*
 * Feeds a thread's live state to a timeline builder that stays the same one across renders.
 */
import { useState } from 'react';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import type { Approval } from '~/core/thread/messageTypes';
import type { ThreadLive } from '~/core/thread/useThreadLive';

/** A thread's timeline items. */
export function useTimeline(session: string, live: ThreadLive, sealed: boolean, approval: Approval | null) {
  const [timeline] = useState(() => new TimelineBuilder());
  const { unsent } = live;
  // With nothing unsent the original array is passed on, not a copy. A sealed thread passes an
  // empty list either way.
  const messages = unsent.size ? live.messages.filter(({ id }) => !unsent.has(id)) : live.messages;
  return timeline.build({
    session,
    messages: sealed ? [] : messages,
    approval,
    live: live.live,
    liveId: live.liveId,
    optimistic: live.optimistic,
    dock: true,
    retracted: live.retracted,
  });
}
