import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, recordAfter, slow } from '~/core/net/call';
import { pairingWith } from '~/core/net/routing/byServer';
import { noteAccepted } from '~/core/net/routing/moved';
import { noteServerInfo, patchPairing, serversInUse } from '~/core/servers/pairings';
import { storedServerBase } from '~/core/servers/serverBase';
import { flag, idText, list, maybe, text, texts } from '~/lib/data/fields';

const me = v.object(texts('username', 'account', 'picture', 'issuer', 'role', 'lookup', 'server_name'));
export type Me = v.InferOutput<typeof me>;

/** The user's identity on a server. Null if this device's pairing with it has ended during the request. */
export async function fetchMe(server: string, signal?: AbortSignal): Promise<Me | null> {
  const [asked, typed] = [pairingWith(server), storedServerBase()];
  const answer = await get('/me', me, { server, signal });
  if (asked && pairingWith(server)?.token !== asked.token) return null;
  if (asked) {
    await noteServerInfo(asked, answer);
    await noteAccepted(asked, typed);
  }
  return answer;
}

const httpsOnly = (address: string) => (address.startsWith('https://') ? address : undefined);

/** Reads who the user is on a server, and stores it with the pairing. What the server leaves out is cleared. */
export async function refreshIdentity(server: string, signal?: AbortSignal): Promise<void> {
  const answer = await fetchMe(server, signal);
  const pairing = pairingWith(server);
  if (!answer || !pairing) return;
  await patchPairing(pairing, {
    account: answer.account || undefined,
    username: answer.username || undefined,
    picture: httpsOnly(answer.picture),
    issuer: httpsOnly(answer.issuer),
  });
}

const askedServers = new Set<string>();

/** Fetches another server's name and lookup URL, once per server. */
export async function refreshServerInfo(base: string): Promise<void> {
  if (askedServers.has(base)) return;
  askedServers.add(base);
  // After a failure the stored info stays, and the next app start tries again.
  await fetchMe(base).catch(() => {});
}

const accountServer = v.object({
  id: idText,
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
    get('/me/servers', schema, { signal, server: base, limitMs: myServersLimitMs }).catch(() => undefined),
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

export const fetchMyAccount = (options?: CallOptions) => get('/me/account', profile, options);
export const saveMyAccount = (change: AccountChange, options: ChangeOptions) =>
  recordAfter(
    post('/me/account', change, profile, { ...slow, ...options }),
    ({ username, email }) => username || email,
    () => fetchMyAccount(options),
    (now) => {
      if (change.action === 'username') return { ...now, username: change.username };
      return change.action === 'remove_picture' ? { ...now, picture: '' } : now;
    },
  );
