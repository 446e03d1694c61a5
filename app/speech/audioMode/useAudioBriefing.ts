/*
 * Takes the chats and their states from two hooks and hands the built briefing to the callback a
 * single time per mount. Loading must have ended first; after that, either known states or the
 * elapsed wait lets it go.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cachedStates } from '~/core/cache/lists';
import { isUnseen } from '~/core/notices/seen';
import { isReminderDue } from '~/core/sessions/holds/holds';
import { isArchived } from '~/core/sessions/overrides';
import { isRoom } from '~/core/sessions/rowKinds';
import { isUnread } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useSessions } from '~/core/sessions/sessions';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { pendingTitle } from '~/core/sessions/titles';
import { AudioBriefing, type BriefingItem } from './briefing';

const statesWaitMs = 4_000;

const rowTests = {
  // An archived chat whose reminder is due counts as not archived.
  isArchived: ({ session, archived, remind }: SessionRow) =>
    isArchived(session, archived) && !isReminderDue(session, remind),
  unread: (row: SessionRow) => row.marked_unread || (isRoom(row) ? isUnread(row) : isUnseen(row.session)),
  titleOf: ({ session, title }: SessionRow) => pendingTitle(session) ?? title,
};

/** Calls back once with the briefing, when the chats and their states are known or the states took too long. */
export function useAudioBriefing(onBriefing: (items: BriefingItem[], loadFailed: boolean) => void): void {
  const { sessions, loading, error } = useSessions();
  const states = useSessionStates();
  const [waited, setWaited] = useState(false);
  const briefed = useRef(false);
  // Reads the rows and the error of the latest render without making them dependencies of the
  // effect that calls it.
  const deliver = useEffectEvent(() =>
    onBriefing(AudioBriefing({ rows: sessions, states, ...rowTests }), Boolean(error)),
  );

  // The wait counts from mounting: if loading ends at 6 s, the briefing goes out then, without
  // another 4 s.
  useEffect(() => {
    const timer = setTimeout(() => setWaited(true), statesWaitMs);
    return () => clearTimeout(timer);
  }, []);

  useEffect(() => {
    // An empty record can mean that no states have come yet or that there are none; a cached list
    // without sessions tells the second. With no cache the comparison is false.
    const statesKnown = Object.keys(states).length > 0 || cachedStates()?.sessions.length === 0;
    if (briefed.current || loading || !(statesKnown || waited)) return;
    briefed.current = true;
    deliver();
  }, [loading, states, waited]);
}
