import * as v from 'valibot';
import { filledText, maybe, number, shownText, text, validItems } from '~/lib/data/fields';
import { createStore, derivedStore, parseStored, type ReadableStore } from '~/lib/store';
import { readSecure, type SecureKey } from './secureStorage';
import { currentServerBase, isDemoMode } from './serverBase';

// What is stored of the paired servers: the current one, the others, and the address of the current one.

const pairingServer = v.object({
  name: shownText,
  base: text,
  lookup: maybe(filledText),
  /** As the server says. Another one may say the same. */
  id: maybe(filledText),
  /** Where this device keeps what belongs to the server, if that isn't its address: it has moved, or another one has. */
  key: maybe(filledText),
});

const pairingSchema = v.object({
  token: filledText,
  device_id: text,
  name: text,
  server: v.fallback(pairingServer, { name: '', base: '' }),
  pairedAt: number,
  enrol: maybe(v.boolean()),
  ...v.entriesFromList(['account', 'username', 'picture', 'issuer'], maybe(filledText)),
});

/** A pairing that isn't current is useless without its server's address. */
const otherPairing = v.object({
  ...pairingSchema.entries,
  server: v.object({ ...pairingServer.entries, base: v.string() }),
});

/** One paired server, as this device remembers it. */
export type Pairing = v.InferOutput<typeof pairingSchema>;
export type PairingServer = Pairing['server'];

/** A pairing as the screens get it: without its credential. */
export type PairedServer = Omit<Pairing, 'token'>;

interface PairingState {
  current: Pairing | null;
  others: readonly Pairing[];
  /** The current server's address. */
  base: string;
  isDemo: boolean;
}

export const currentKey = 'mivora.chat.device';
export const othersKey = 'mivora.chat.otherPairings';
export const parsePairing = (text: string) => parseStored(text, v.nullable(pairingSchema), null);

/** The state that subscribers were last told about. */
const published = createStore<PairingState | undefined>(undefined);

/** A store that keeps no copy: every read calls `get`. */
const storeOf = <T>(get: () => T): ReadableStore<T> => ({ get, subscribe: published.subscribe });

/** A secure key's value, parsed again only when its text has changed. */
const secureValue = <T>(key: SecureKey, parse: (text: string) => T) =>
  derivedStore([storeOf(() => readSecure(key))], () => parse(readSecure(key)));

const storedCurrent = secureValue(currentKey, parsePairing);
const storedOthers = secureValue<readonly Pairing[]>(othersKey, (text) =>
  parseStored(text, validItems(otherPairing), []),
);

export const readCurrentPairing = storedCurrent.get;
export const readOtherPairings = storedOthers.get;

const storedState = derivedStore(
  [storedCurrent, storedOthers, storeOf(currentServerBase), storeOf(isDemoMode)],
  (): PairingState => ({
    current: readCurrentPairing(),
    others: readOtherPairings(),
    base: currentServerBase(),
    isDemo: isDemoMode(),
  }),
);

/** What was read in this turn. A render asks dozens of times, and reading storage would take longer than the rest. */
let justRead: PairingState | undefined;

/**
 * Which servers this device is paired with. Every turn checks storage, which other tabs write too: an outdated copy
 * could send one server's credential to another. Subscribers hear of the changes that this module makes.
 */
export const pairingStore = storeOf(() => {
  if (!justRead) queueMicrotask(() => (justRead = undefined));
  justRead ??= storedState.get();
  return justRead;
});

/** Tells the subscribers of what was stored, here or in another tab. */
export function publish(): void {
  justRead = undefined;
  published.set(pairingStore.get());
}
