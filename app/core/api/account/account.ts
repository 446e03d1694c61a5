import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { noteServerInfo, patchPairing, readCurrentPairing, serversInUse } from '~/core/pairing/pairings';
import { flag, list, maybe, text, texts } from '~/lib/data/fields';

const aboutServer = v.object(texts('lookup', 'server_name'));

const me = v.object({ ...texts('username', 'account', 'picture', 'issuer', 'role'), ...aboutServer.entries });
export type Me = v.InferOutput<typeof me>;

/** The user's identity on the current server. Null if the current pairing changed during the request. */
export async function fetchMe(signal?: AbortSignal): Promise<Me | null> {
  const asked = readCurrentPairing();
  const isCurrent = () => readCurrentPairing()?.token === asked?.token;
  const answer = await get('/me', me, signal);
  if (!isCurrent()) return null;
  if (asked) await noteServerInfo(asked.server.base, answer);
  return isCurrent() ? answer : null;
}

const askedServers = new Set<string>();

/** Fetches another server's name and lookup URL, once per server. */
export async function refreshServerInfo(base: string): Promise<void> {
  if (askedServers.has(base)) return;
  askedServers.add(base);
  try {
    await noteServerInfo(base, await get('/me', aboutServer, { at: base, priority: 'low' }));
  } catch {
    // Keep the stored info; the next app start tries again.
  }
}

const accountServer = v.object({
  id: v.string(),
  api: v.pipe(v.string(), v.regex(/^https?:\/\//i)),
  name: text,
  /** The server that answered. */
  this: flag,
});

/** A server that the user's account is signed in on. */
export type AccountServer = v.InferOutput<typeof accountServer>;

const myServersLimitMs = 10_000;

/** The account's servers, according to the first paired server that responds. All are asked at once. */
export async function fetchMyServers(signal?: AbortSignal): Promise<AccountServer[]> {
  const schema = v.object({ servers: list(accountServer) });
  const answers = serversInUse().map(({ base }) =>
    get('/me/servers', schema, { signal, at: base, limitMs: myServersLimitMs }).catch(() => undefined),
  );
  for (const answer of answers) {
    const found = await answer;
    signal?.throwIfAborted();
    if (found) return found.servers;
  }
  return [];
}

const profile = v.object({
  ...texts('username', 'email', 'picture', 'pending_email', 'sent_to'),
  /** The account's own page on the web. */
  edit: maybe(v.pipe(v.string(), v.startsWith('https://'))),
});

/** The account that the server keeps for the user. */
export type AccountProfile = v.InferOutput<typeof profile>;

export type AccountChange =
  | { action: 'remove_picture' | 'password_link' | 'delete' }
  /** The picture as a JPEG in base64. */
  | { action: 'picture'; data: string }
  | { action: 'username'; username: string }
  | { action: 'email'; email: string }
  | { action: 'password'; current: string; password: string };

export const fetchMyAccount = (signal?: AbortSignal) => get('/me/account', profile, signal);
export const saveMyAccount = (change: AccountChange) => post('/me/account', change, profile);

const httpsOnly = (address: string) => (address.startsWith('https://') ? address : undefined);

/** Stores the signed-in identity reported by the current server. Omitted fields are cleared. */
export const updatePairingIdentity = (account: string, username = '', picture = '', issuer = '') =>
  patchPairing(undefined, (pairing) => ({
    ...pairing,
    account: account || undefined,
    username: username || undefined,
    picture: httpsOnly(picture),
    issuer: httpsOnly(issuer),
  }));
