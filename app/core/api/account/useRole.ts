import { useCurrentPairingKey } from '~/core/pairing/pairingHooks';
import { useLoad } from '~/lib/async/useLoad';
import { fetchMe } from './account';

export interface AccountRole {
  /** Undefined until read; "admin" when the server names none; "unknown" when it could not be read. */
  role: string | undefined;
  /** Known to be allowed to change the server's settings. */
  isAdmin: boolean;
  /** Known to be a member or a guest. While the role is unread or unknown, neither flag is set. */
  isLimited: boolean;
}

async function fetchRole(signal: AbortSignal): Promise<string> {
  const me = await fetchMe(signal).catch(() => null);
  return me ? me.role || 'admin' : 'unknown';
}

/** The account's role on the current server. It only decides what to offer: the server checks every change itself. */
export function useRole(): AccountRole {
  const { data: role } = useLoad([useCurrentPairingKey()], fetchRole);
  const isLimited = role === 'member' || role === 'guest';
  return { role, isLimited, isAdmin: role !== undefined && role !== 'unknown' && !isLimited };
}
