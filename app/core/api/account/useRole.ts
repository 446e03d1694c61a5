import { useState } from 'react';
import { hasNoAnswer } from '~/core/net/apiError';
import { useCurrentPairingKey } from '~/core/pairing/pairingHooks';
import { serverStore } from '~/core/pairing/serverStore';
import { useVisiblePoller } from '~/lib/async/poller';
import { useStore } from '~/lib/store';
import { fetchMe } from './account';

export interface AccountRole {
  /** Undefined until read; "admin" when the server names none; "unknown" when it could not be read. */
  role: string | undefined;
  /** Known to be allowed to change the server's settings. */
  isAdmin: boolean;
  /** Known to be a member or a guest. While the role is unread or unknown, neither flag is set. */
  isLimited: boolean;
}

const askAgainMs = 10_000;

const lastRole = serverStore<string | undefined>(undefined);

/** Resolves to whether the server has answered, be it with a refusal. A failure keeps the role that is known. */
async function readRole(signal: AbortSignal): Promise<boolean> {
  try {
    const me = await fetchMe(signal);
    if (me) lastRole.set(me.role || 'admin');
    return me !== null;
  } catch (error) {
    if (!signal.aborted) lastRole.set((known) => known ?? 'unknown');
    return !hasNoAnswer({ error });
  }
}

/**
 * The account's role on the current server, read once for each page and again until the server answers. It only decides
 * what to offer: the server checks every change itself.
 */
export function useRole(): AccountRole {
  const pairing = useCurrentPairingKey();
  const role = useStore(lastRole);
  const [answeredFor, setAnsweredFor] = useState<string>();
  const read = async (signal: AbortSignal) => {
    if ((await readRole(signal)) && !signal.aborted) setAnsweredFor(pairing);
  };
  useVisiblePoller(read, () => askAgainMs, role === undefined || answeredFor !== pairing, [pairing]);

  const isLimited = role === 'member' || role === 'guest';
  return { role, isLimited, isAdmin: role !== undefined && role !== 'unknown' && !isLimited };
}
