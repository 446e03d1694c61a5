import { useState } from 'react';
import { hasNoAnswer } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { byServer, serverKeyAt } from '~/core/net/routing/byServer';
import { mergedStore } from '~/core/servers/serverStore';
import { useVisiblePoller } from '~/lib/async/poller';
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

const lastRoles = byServer<string | undefined>(mergedStore({}), undefined);

/** Resolves to whether the server has answered, be it with a refusal. A failure keeps the role that is known. */
async function readRole(server: string, signal: AbortSignal): Promise<boolean> {
  try {
    const me = await fetchMe(server, signal);
    if (me) lastRoles.set(server, me.role || 'admin');
    return me !== null;
  } catch (error) {
    if (!signal.aborted) lastRoles.set(server, (known) => known ?? 'unknown');
    return !hasNoAnswer({ error });
  }
}

/**
 * The account's role on a server, by default the page's, read once for each page and again until the server answers. It
 * only decides what to offer: the server checks every change itself.
 */
export function useRole(named?: string): AccountRole {
  const page = usePageServer();
  const server = named ?? page;
  const key = serverKeyAt(server);
  const role = lastRoles.useValue(server);
  const [answeredFor, setAnsweredFor] = useState<string>();
  const read = async (signal: AbortSignal) => {
    if ((await readRole(server, signal)) && !signal.aborted) setAnsweredFor(key);
  };
  useVisiblePoller(read, () => askAgainMs, role === undefined || answeredFor !== key, [key]);

  const isLimited = role === 'member' || role === 'guest';
  return { role, isLimited, isAdmin: role !== undefined && role !== 'unknown' && !isLimited };
}
