import { useState } from 'react';
import { fetchDelegate } from '~/core/api/conversations/groups';
import type { Delegation } from '~/core/model/sessionRow';
import { useServerNow } from '~/core/net/routing/serverClock';
import { useLocalOverride } from '~/lib/useLocalOverride';

const expiryCheckSeconds = 30;

/** Which agent answers in a room for the user. */
export interface RoomDelegation {
  /** Null without one, and once its time has run out. */
  active: Delegation | null;
  /** Why the agent only drafts although it was asked to send. */
  why: string;
  /** Shows a server's answer until the thread's stream reports a change. */
  set: (delegation: Delegation | null, why?: string) => void;
  /** Asks the server again; a message of the user's own takes the chat back. */
  recheck: () => void;
}

export function useDelegation(session: string, reported: Delegation | null): RoomDelegation {
  const [current, setCurrent] = useLocalOverride(reported);
  const [why, setWhy] = useState('');
  const until = current?.until;
  const now = useServerNow(until ? expiryCheckSeconds : 3_600, session);
  const active = until && until <= now ? null : current;

  const set = (delegation: Delegation | null, reason = '') => {
    setCurrent(delegation);
    setWhy(reason);
  };
  const recheck = () => {
    if (!active) return;
    // After a failure the strip stays until the stream corrects it.
    fetchDelegate(session).then(
      ({ delegate }) => setCurrent(delegate),
      () => {},
    );
  };
  return { active, why, set, recheck };
}
