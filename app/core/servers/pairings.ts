import { ApiError } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';
import { createStore, useStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import {
  currentKey,
  othersKey,
  type PairedServer,
  type Pairing,
  type PairingServer,
  pairingStore,
  parsePairing,
  publish,
  readCurrentPairing,
  readOtherPairings,
} from './pairingStore';
import { rereadSecure, type SecureKey, type StoredEntry, writeSecure, writeTogether } from './secureStorage';
import {
  baseKeyOf,
  currentServerBase,
  hostOf,
  httpsUrl,
  isDemoMode,
  newServerEntries,
  serverBaseEntry,
  setServerBase,
  storedServerBase,
  withoutSlash,
} from './serverBase';
import { resetAllServerStores, resetServerStores } from './serverStore';

export interface PairingEntry extends PairedServer {
  key: string;
  current: boolean;
  /** Requests use it: of several pairings of one server only the first does. */
  inUse: boolean;
}

export interface ServerInUse {
  base: string;
  name: string;
  current: boolean;
}

/** The current server's address, for components. */
export const useCurrentServerBase = () => useStore(pairingStore, ({ base }) => base);

/**
 * Stores an address that the user typed for the current server; an empty one removes it. Throws if another server is
 * paired there, or if the storage is full.
 */
export async function saveServerAddress(address: string): Promise<void> {
  const taken = pairingForServer(address);
  if (taken) throw new Error(translate('settings.addressTaken', { server: pairingLabel(taken) }));
  await storeAll([serverBaseEntry(address)]);
}

/** The app may have ended while it switched servers, after it had stored only the address. */
export function repairServerAddress(): void {
  const current = readCurrentPairing();
  if (current && pairingForServer(storedServerBase())) setServerBase(current.server.base);
}

/** How long another tab may take to store all that changes when it switches servers. */
const otherTabMs = 300;

/**
 * Follows another tab that has made another server the current one: what is on screen here keeps its own server. When it
 * has signed in or out, nothing may stay, and the listener is called. Returns an unsubscribe function.
 */
export function onSignInByOtherTab(listener: () => void): () => void {
  const follow = ({ key, oldValue, newValue }: StorageEvent) => {
    if (key !== currentKey) return;
    const [before, now] = [parsePairing(oldValue ?? ''), parsePairing(newValue ?? '')];
    if (before?.token === now?.token) return;
    const hasLeft = () => !now || storedPairings().every(({ token }) => token !== before?.token);
    const settle = () => {
      if (hasLeft()) return listener();
      resetServerStores();
      publish();
    };
    // That tab may not have stored the others yet, among which the one before then stands.
    if (hasLeft()) setTimeout(settle, otherTabMs);
    else settle();
  };
  // Firefox doesn't tell a page that Back takes out of its memory what was stored meanwhile.
  let token: string | undefined;
  const leave = () => {
    token = readCurrentPairing()?.token;
  };
  const comeBack = ({ persisted }: PageTransitionEvent) => {
    if (persisted && readCurrentPairing()?.token !== token) listener();
  };
  const listening = new AbortController();
  const { signal } = listening;
  window.addEventListener('storage', follow, { signal });
  window.addEventListener('pagehide', leave, { signal });
  window.addEventListener('pageshow', comeBack, { signal });
  return () => listening.abort();
}

const currentEntry = (pairing: Pairing | null): StoredEntry => [currentKey, pairing ? JSON.stringify(pairing) : ''];
const othersEntry = (pairings: readonly Pairing[]): StoredEntry => [
  othersKey,
  pairings.length ? JSON.stringify(pairings) : '',
];

/** The current pairing, and the credentials of all that are in use. The demo uses none. */
const readInUse = () => {
  const current = readCurrentPairing();
  const inUse = isDemoMode() ? [] : [...(current ? [current] : []), ...otherServerPairings()];
  return { current, tokens: inUse.map(({ token }) => token) };
};

/**
 * Tells the subscribers. What belongs to the pairing that was current before is reset, if that is another one now. What
 * belongs to all servers stays unless one of them has gone.
 */
function publishSwitch({ current: before, tokens }: ReturnType<typeof readInUse>): void {
  const { current: now, tokens: tokensNow } = readInUse();
  const isSame = before?.token === now?.token || (before && now && sameServer(before, now) && sameUser(before, now));
  const haveStayed = tokens.length > 0 && tokens.every((token) => tokensNow.includes(token));
  if (!isSame) (haveStayed ? resetServerStores : resetAllServerStores)();
  publish();
}

/** Stores all of it or, if the storage is full, nothing, and throws. */
async function storeAll(entries: StoredEntry[]): Promise<void> {
  const before = readInUse();
  const stored = writeTogether(entries);
  publishSwitch(before);
  if (!(await stored)) throw new Error(translate('pairing.storageFull'));
}

/** How often the current server was chosen on this page, and not in another tab. */
export const choicesHere = createStore(0);

/**
 * Makes a pairing the current one, or none, and replaces the others if they are given. Its server's address changes in
 * the same moment: no request may reach a server with the credential of another, not even after a reload.
 */
export function makeCurrent(pairing: Pairing | null, others?: readonly Pairing[]): Promise<void> {
  choicesHere.set((count) => count + 1);
  return storeAll([
    ...(pairing ? newServerEntries(pairing.server.base) : []),
    ...(others ? [othersEntry(others)] : []),
    currentEntry(pairing),
  ]);
}

export const writeOtherPairings = (others: readonly Pairing[]): Promise<void> => storeAll([othersEntry(others)]);

/** Stores new details of pairings. Nothing is lost if they last only as long as the page. */
async function storeDetails([key, text]: StoredEntry): Promise<void> {
  const written = writeSecure(key as SecureKey, text);
  publish();
  await written;
}

export const serverKey = (pairing: PairedServer) => baseKeyOf(pairing.server.base);
/** The key by which this device keeps what belongs to a paired server. A move doesn't change it. */
export const lastingKey = (pairing: PairedServer) => pairing.server.key ?? serverKey(pairing);
/** An address that leads nowhere, for a server that has left its own and was not found yet, or is no longer paired. */
export const nowhere = (key: string) => `https://${key.replace(/^https?:\/\//, '').replace(/[^a-z\d]+/g, '-')}.invalid`;
/** The present address of the server with a lasting key. */
export function addressOfKey(key: string): string {
  const pairing = storedPairings().find((one) => lastingKey(one) === key);
  if (pairing && pairing === readCurrentPairing()) return currentServerBase();
  return pairing ? withoutSlash(pairing.server.base) : nowhere(key);
}
const accountKey = (pairing: PairedServer) => (pairing.account ?? '').trim().toLowerCase();
/** Identifies a pairing, also after its server has moved. */
export const pairingKey = (pairing: PairedServer) => `${lastingKey(pairing)}|${accountKey(pairing)}`;

export const sameServer = (one: PairedServer, other: PairedServer) =>
  one.server.id && other.server.id ? one.server.id === other.server.id : serverKey(one) === serverKey(other);

/** Whether two pairings can be the same user's: a pairing by code has no account. */
export function sameUser(one: PairedServer, other: PairedServer): boolean {
  const accounts = [accountKey(one), accountKey(other)];
  return accounts.includes('') || accounts[0] === accounts[1];
}

/** Every pairing with its credential, the current one first. */
export function storedPairings(): Pairing[] {
  const current = readCurrentPairing();
  return [...(current ? [current] : []), ...readOtherPairings()];
}

/** The pairings that requests to other servers use: the first of each, and none of the current server. */
function otherServerPairings(): Pairing[] {
  const current = readCurrentPairing();
  const kept: Pairing[] = [];
  for (const pairing of readOtherPairings()) {
    const taken = [...kept, ...(current ? [current] : [])].some((other) => sameServer(pairing, other));
    if (!taken) kept.push(pairing);
  }
  return kept;
}

export const withoutToken = ({ token: _, ...pairing }: Pairing) => pairing;

/** The current pairing without its credential. */
export const currentPairingInfo = () => {
  const pairing = readCurrentPairing();
  return pairing && withoutToken(pairing);
};

export function listPairings(): PairingEntry[] {
  const current = readCurrentPairing();
  const inUse = otherServerPairings().map(({ token }) => token);
  const entry = (pairing: Pairing, current: boolean) => ({
    ...withoutToken(pairing),
    key: pairingKey(pairing),
    current,
    inUse: current || inUse.includes(pairing.token),
  });
  return [...(current ? [entry(current, true)] : []), ...readOtherPairings().map((pairing) => entry(pairing, false))];
}

/**
 * What a pairing is called: its server's name, with the host where two servers have one name, and with the user where
 * two accounts share a server.
 */
export function pairingLabel(pairing: PairedServer): string {
  const { name, base } = pairing.server;
  const onSameServer = storedPairings().filter((other) => sameServer(other, pairing));
  const hasNamesake = storedPairings().some((other) => other.server.name === name && !sameServer(other, pairing));
  const isShared = new Set(onSameServer.map(accountKey)).size > 1;
  return dotted(
    name || hostOf(base),
    name && hasNamesake && hostOf(base),
    isShared && (pairing.username ?? pairing.account),
  );
}

/** One pairing per server, the current one first. */
export const pairingsInUse = () => (isDemoMode() ? [] : listPairings().filter(({ inUse }) => inUse));

const asServer = (pairing: PairingEntry): ServerInUse => ({
  base: withoutSlash(pairing.server.base),
  name: pairingLabel(pairing),
  current: pairing.current,
});

/** The servers that merged reads query, the current one first. */
export const serversInUse = () => pairingsInUse().map(asServer);

/** The pairing that requests to another server use; never the current one. */
export const pairingForServer = (base: string): Pairing | undefined =>
  otherServerPairings().find((pairing) => serverKey(pairing) === baseKeyOf(base));

/** The pairing that requests to an address use. The user may reach the current server at another one than it was paired at. */
export function pairingAt(base: string): Pairing | undefined {
  const current = readCurrentPairing();
  const isCurrent =
    current && [currentServerBase(), current.server.base].some((own) => baseKeyOf(own) === baseKeyOf(base));
  return pairingForServer(base) ?? (isCurrent ? current : undefined);
}

/** What the user calls the server at an address: that address itself, if no server is paired there. */
export function serverNameAt(base: string): string {
  const pairing = pairingAt(base);
  return pairing ? pairingLabel(pairing) : base;
}

export const isOtherServerInUse = (base: string) => !isDemoMode() && pairingForServer(base) !== undefined;

const isWith = (base: string, id: string) => (pairing: PairedServer) =>
  (id !== '' && pairing.server.id === id) || serverKey(pairing) === baseKeyOf(base);

/** Whether this device holds any pairing with a server. */
export const isKnownServer = (base: string, id = '') => listPairings().some(isWith(base, id));

export function serverInUse(base: string, id = ''): ServerInUse | null {
  const found = pairingsInUse().find(isWith(base, id));
  return found ? asServer(found) : null;
}

/** A stored pairing by its key or by its server's address. */
export function findPairing(keyOrBase: string): { pairing: Pairing; current: boolean } | undefined {
  const current = readCurrentPairing();
  if (current && pairingKey(current) === keyOrBase) return { pairing: current, current: true };
  const other = readOtherPairings().find((pairing) => pairingKey(pairing) === keyOrBase);
  if (other) return { pairing: other, current: false };
  if (current && serverKey(current) === baseKeyOf(keyOrBase)) return { pairing: current, current: true };
  const byServer = pairingForServer(keyOrBase);
  return byServer && { pairing: byServer, current: false };
}

export const bearer = (pairing: Pairing) => ({ Authorization: `Bearer ${pairing.token}` });

/** The current server's credential; none in the demo or without a pairing. */
export function authHeaders(): Record<string, string> {
  const pairing = isDemoMode() ? null : readCurrentPairing();
  return pairing ? bearer(pairing) : {};
}

/**
 * The credential for a server. One server's token never goes to another: an address that is neither the current server
 * nor paired is refused.
 */
export function authHeadersFor(base: string): Record<string, string> {
  const pairing = pairingForServer(base);
  if (pairing) return bearer(pairing);
  if (baseKeyOf(base) === baseKeyOf(currentServerBase())) return authHeaders();
  throw new ApiError(translate('threads.serverNeedsPairing', { server: hostOf(base) }), 401);
}

export const isPaired = () => isDemoMode() || readCurrentPairing() !== null;
export const authMode = () => (readCurrentPairing() ? 'device' : null);

/**
 * Makes another pairing the current one; the present one stays stored. False when there is nothing to switch. Throws if
 * the storage is full.
 */
export async function switchPairing(keyOrBase: string): Promise<boolean> {
  await rereadSecure();
  const found = findPairing(keyOrBase);
  if (!found || found.current) return false;
  const { pairing } = found;
  // The user may have typed another address for it, at which it is reached.
  const left = readCurrentPairing();
  const before = left && withServer({ base: storedServerBase() || left.server.base, key: lastingKey(left) })(left);
  const rest = readOtherPairings().filter(({ token }) => token !== pairing.token);
  await makeCurrent(pairing, before ? [before, ...rest] : rest);
  return true;
}

/** Stores details of a pairing, whichever is the current one by now. Writes nothing if unchanged, or if it has ended. */
export async function patchPairing({ token }: Pairing, details: Partial<Pairing>): Promise<void> {
  await rereadSecure();
  if (isDemoMode()) return;
  const current = readCurrentPairing();
  const before = storedPairings().find((pairing) => pairing.token === token);
  const after = { ...before, ...details } as Pairing;
  if (!before || JSON.stringify(after) === JSON.stringify(before)) return;
  if (before === current) return storeDetails(currentEntry(after));
  await storeDetails(othersEntry(readOtherPairings().map((other) => (other === before ? after : other))));
}

const withServer = (server: Partial<PairingServer>) => (pairing: Pairing) => ({
  ...pairing,
  server: { ...pairing.server, ...server },
});

/** Updates the pairings that are meant. Writes nothing if unchanged. */
async function patchServer(isMeant: (pairing: Pairing) => boolean, server: Partial<PairingServer>): Promise<void> {
  const patch = <T extends Pairing | null>(pairing: T) =>
    pairing && isMeant(pairing) ? withServer(server)(pairing) : pairing;
  const [current, others] = [readCurrentPairing(), readOtherPairings()];
  const [nextCurrent, nextOthers] = [patch(current), others.map(patch)];
  const isChanged = (before: unknown, after: unknown) => JSON.stringify(before) !== JSON.stringify(after);
  await Promise.all([
    isChanged(current, nextCurrent) && storeDetails(currentEntry(nextCurrent)),
    isChanged(others, nextOthers) && storeDetails(othersEntry(nextOthers)),
  ]);
}

/**
 * Where a server says that its address can be looked up. Nothing if another paired server has the same place: one of the
 * two would be taken to where the other has gone.
 */
export function ownLookup(lookup: unknown, isOwn: (pairing: Pairing) => boolean): string | undefined {
  const url = httpsUrl(lookup);
  return storedPairings().some((one) => one.server.lookup === url && !isOwn(one)) ? undefined : url;
}

/** Stores what a server says of itself, on the pairings with that server only. */
export async function noteServerInfo(
  asked: Pairing,
  { server_name, ...about }: { server_name: string; lookup: string },
): Promise<void> {
  await rereadSecure();
  const isAsked = (pairing: Pairing) => lastingKey(pairing) === lastingKey(asked);
  const [name, lookup] = [server_name.trim(), ownLookup(about.lookup, isAsked)];
  if (!isDemoMode()) await patchServer(isAsked, { ...(name && { name }), ...(lookup && { lookup }) });
}

/** Whether another server is paired at an address, which a server that moves must not displace. */
export const isTaken = (base: string, moving: Pairing) =>
  storedPairings().some((other) => serverKey(other) === baseKeyOf(base) && !sameServer(other, moving));

/**
 * Updates the address of a server that has moved, on every pairing with it. `follow` runs in the same moment: nobody sees
 * the new address without knowing where it comes from.
 */
export async function moveServer(moved: Pairing, newBase: string, follow: () => void): Promise<void> {
  await rereadSecure();
  // Another server may have been paired at its address, but only the server itself says where to look it up.
  const isMeant = (pairing: Pairing) =>
    lastingKey(pairing) === lastingKey(moved) && pairing.server.lookup === moved.server.lookup;
  const current = readCurrentPairing();
  if (current && isMeant(current)) setServerBase(newBase);
  const stored = patchServer(isMeant, { base: withoutSlash(newBase), key: lastingKey(moved) });
  publish();
  follow();
  await stored;
}
