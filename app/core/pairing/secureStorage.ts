import { isNative, registerNativePlugin } from '~/core/native/bridge';
import { readStored, writeStored } from '~/lib/storage';

interface SecureStorePlugin {
  get(request: { key: string }): Promise<{ value?: string | null }>;
  set(request: { key: string; value: string }): Promise<unknown>;
  remove(request: { key: string }): Promise<unknown>;
}

/** The keys that hold credentials or secrets. On the phone they live in the shell's secure storage. */
const secureKeys = [
  'mivora.chat.device',
  'mivora.chat.otherPairings',
  'mivora.chat.joinPending',
  'mivora.chat.authPending',
  'mivora.chat.pairAsk',
  'mivora.chat.pairRelay',
] as const;

export type SecureKey = (typeof secureKeys)[number];

const plugin = registerNativePlugin<SecureStorePlugin>('SecureStore');
const retiredTokenKey = 'mivora.chat.token';

/** On the phone: an in-memory copy of secure storage, read at start and updated on every write. */
const copies = new Map<SecureKey, string>();
const unread = new Set<SecureKey>();
let migration: Promise<void> | undefined;

/** The value of a secure key, or an empty string. On the phone it is empty until `migrateSecureStorage` has run. */
export const readSecure = (key: SecureKey) => (isNative() ? (copies.get(key) ?? '') : readStored(key));

/** Stores a value; an empty one removes the key. Never rejects: the in-memory copy still applies. */
export async function writeSecure(key: SecureKey, text: string): Promise<void> {
  if (!isNative()) return writeStored(key, text);
  copies.set(key, text);
  unread.delete(key);
  await (text ? plugin.set({ key, value: text }) : plugin.remove({ key })).catch(() => {});
}

async function takeOver(key: SecureKey): Promise<void> {
  try {
    const { value } = await plugin.get({ key });
    if (value) copies.set(key, value);
    const old = readStored(key);
    if (old && !value) {
      copies.set(key, old);
      await plugin.set({ key, value: old });
    }
    writeStored(key, '');
    unread.delete(key);
  } catch {
    unread.add(key);
  }
}

async function moveIntoShell(): Promise<void> {
  plugin.remove({ key: retiredTokenKey }).catch(() => {});
  await Promise.all(secureKeys.map(takeOver));
}

/**
 * Must finish before any pairing is read. On the phone it moves credentials of older versions into secure storage and
 * loads its contents.
 */
export async function migrateSecureStorage(): Promise<void> {
  writeStored(retiredTokenKey, '');
  if (!isNative()) return;
  migration ??= moveIntoShell();
  await migration;
}

/**
 * Retries the keys that could not be read at start. Await it before changing a list, or the write could overwrite
 * unread entries.
 */
export const rereadSecure = async () => void (await Promise.all([...unread].map(takeOver)));
