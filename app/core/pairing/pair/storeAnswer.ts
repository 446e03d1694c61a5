import * as v from 'valibot';
import { followMove } from '~/core/net/routing/moved';
import { noteAnswer } from '~/core/net/routing/serverStatus';
import { type PairedServer, type Pairing, readCurrentPairing } from '~/core/servers/pairingStore';
import {
  lastingKey,
  makeCurrent,
  moveServer,
  nowhere,
  ownLookup,
  sameServer,
  sameUser,
  serverKey,
  storedPairings,
  withoutToken,
  writeOtherPairings,
} from '~/core/servers/pairings';
import { rereadSecure } from '~/core/servers/secureStorage';
import { baseKeyOf, isOwnDevice, normalizeBase } from '~/core/servers/serverBase';
import { filledText, idText, maybe, text } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { reachableBase } from './ownAddress';

const httpsText = v.pipe(v.string(), v.startsWith('https://'));

/** A server's response to any successful pairing. */
export const pairingAnswer = v.object({
  token: filledText,
  device_id: v.fallback(idText, ''),
  name: text,
  device: text,
  server: v.fallback(v.object({ name: text, base: text, lookup: maybe(v.string()) }), { name: '', base: '' }),
  server_id: maybe(idText),
  enrol: maybe(v.boolean()),
  account: maybe(filledText),
  username: maybe(filledText),
  picture: maybe(httpsText),
  welcome: maybe(v.object({ title: v.string(), text: v.string() })),
});

type PairingAnswer = v.InferOutput<typeof pairingAnswer>;

interface Asked {
  base: string;
  /** The name that this device gave itself. */
  device: string;
  lookup?: string;
  /** Keep the current server current, and store the new one beside it. */
  keepCurrent?: boolean;
}

/** A new server says that it is one that was paired at another address. Only the user can tell whether that is true. */
export interface ServerClaim {
  /** The pairing that was there before. */
  known: PairedServer;
  /** The address at which that server is reached from then on. */
  newBase: string;
  /** Replaces the old pairing with the new one. */
  accept: () => Promise<PairedServer>;
}

export type NewPairing = PairedServer & { claim?: ServerClaim };

interface OwnServer {
  base: string;
  id?: string;
}

function pairingFrom(answer: PairingAnswer, { device, lookup }: Asked, server: OwnServer): Pairing {
  const { token, device_id, enrol, account, username, picture } = answer;
  const isOwn = (pairing: Pairing) => serverKey(pairing) === baseKeyOf(server.base);
  return {
    token,
    device_id,
    name: answer.name || answer.device || device,
    server: {
      name: answer.server.name,
      lookup: ownLookup(answer.server.lookup, isOwn) ?? ownLookup(lookup, isOwn),
      ...server,
    },
    pairedAt: Date.now(),
    enrol,
    account,
    username,
    picture,
  };
}

/** A new server may have the address that another one left, whose things are still kept by it. */
function freeKey(added: Pairing): string | undefined {
  const isOthers = storedPairings().some((one) => lastingKey(one) === serverKey(added) && !sameServer(one, added));
  return isOthers ? `${serverKey(added)} ${added.pairedAt}` : undefined;
}

/** Stores a pairing in place of others. */
async function replacePairings(pairing: Pairing, replaced: Pairing[], keepCurrent: boolean): Promise<void> {
  const current = keepCurrent ? readCurrentPairing() : null;
  const gone = [...replaced, pairing].map(({ token }) => token);
  const others = storedPairings().filter(({ token }) => !gone.includes(token));
  if (current && !gone.includes(current.token))
    await writeOtherPairings([pairing, ...others.filter(({ token }) => token !== current.token)]);
  else await makeCurrent(pairing, others);
}

/** A new server takes over from a pairing at another address, which it has left: a claimed one, or its own first one. */
async function joinPairings(added: Pairing, known: Pairing, server: OwnServer) {
  await rereadSecure();
  const latest = storedPairings().find(({ token }) => token === added.token) ?? added;
  const joined = { ...latest, server: { ...latest.server, ...server, key: lastingKey(known) } };
  const replaced = storedPairings().filter((one) => serverKey(one) === serverKey(known) && sameUser(one, joined));
  const current = readCurrentPairing()?.token;
  await replacePairings(joined, replaced, ![joined, ...replaced].some(({ token }) => token === current));
  followMove(known.server.base, joined.server.base);
  return withoutToken(joined);
}

/**
 * Takes the servers off an address that have left it: another one, with another id, answers there now. They keep their
 * pairings and all that is stored for them, and are looked up.
 */
async function clearAddress(base: string, id: string | undefined): Promise<void> {
  const hasLeft = ({ server }: Pairing) => server.id !== undefined && id !== undefined && server.id !== id;
  const gone = storedPairings().filter((pairing) => serverKey(pairing) === baseKeyOf(base) && hasLeft(pairing));
  for (const pairing of gone) {
    const to = nowhere(lastingKey(pairing));
    await moveServer(pairing, to, () => followMove(pairing.server.base, to));
  }
}

/**
 * Stores a new pairing, replacing older ones of the same user at the address that was asked. A server that claims to be
 * one at another address replaces nothing, unless the user accepts the claim. Throws if the storage is full.
 */
export async function storePairingAnswer(answer: PairingAnswer, asked: Asked): Promise<NewPairing> {
  await rereadSecure();
  const base = normalizeBase(asked.base);
  const id = answer.server_id;
  await clearAddress(base, id);
  const isAsked = (pairing: Pairing) => serverKey(pairing) === baseKeyOf(base);
  // On each device, "localhost" is another server.
  const named = isOwnDevice(answer.server.base) ? base : answer.server.base || base;
  const isNamed = (pairing: Pairing) => serverKey(pairing) === baseKeyOf(named);
  const isClaimed = (pairing: Pairing) => isNamed(pairing) || (id !== undefined && pairing.server.id === id);
  const claimed = storedPairings().filter((pairing) => !isAsked(pairing) && isClaimed(pairing));

  const added = pairingFrom(answer, asked, { base, id: claimed.length ? undefined : id });
  const current = readCurrentPairing();
  const known = storedPairings().filter(isAsked);
  added.server.key = known[0]?.server.key ?? freeKey(added);
  const replaced = known.filter((pairing) => sameUser(pairing, added));
  const keepCurrent = Boolean(asked.keepCurrent && current && !isAsked(current));
  await replacePairings(added, replaced, keepCurrent);
  // It may have refused the credential before.
  noteAnswer(base, '/pair', 200);
  if (answer.welcome) keepWelcomeNote({ base: added.server.base, ...answer.welcome });

  // Its old address is what it has left, and a server on this device can be reached without any network.
  const stays = claimed.some(isNamed) || isOwnDevice(base);
  const own = { id, base: stays ? base : await reachableBase(named, base) };
  const [before] = claimed;
  if (!before && own.base !== base) return joinPairings(added, added, own);
  // A server that claims to be two is neither.
  if (!before || !claimed.every((pairing) => serverKey(pairing) === serverKey(before))) return withoutToken(added);
  const accept = () => joinPairings(added, before, own);
  // Nobody else knows the credential that this server gave before.
  if (before.token === added.token) return accept();
  return { ...withoutToken(added), claim: { known: withoutToken(before), newBase: own.base, accept } };
}

const key = 'mivora.chat.welcome';
const note = v.object({ base: text, title: text, text: v.string() });

/** What a server says to a device that has just been paired with it. */
export type WelcomeNote = v.InferOutput<typeof note>;

/** Stores a note until the user has read it. Blank notes are ignored. */
function keepWelcomeNote({ base, title, text }: WelcomeNote): void {
  if (text.trim()) writeStored(key, JSON.stringify({ base, title: title.slice(0, 200), text: text.slice(0, 2_000) }));
}

export const readWelcomeNote = (): WelcomeNote | null => parseStored(readStored(key), v.nullable(note), null);
export const clearWelcomeNote = () => writeStored(key, '');
