import { isNative, registerNativePlugin } from '~/core/native/bridge';
import { readStored, writeStored } from '~/lib/storage';

interface SecureStorePlugin {
  get(request: { key: string }): Promise<{ value?: string | null }>;
  set(request: { key: string; value: string }): Promise<unknown>;
  remove(request: { key: string }): Promise<unknown>;
}

/** What holds a credential, or a secret that fetches one. On the phone it lies in the shell's secure storage. */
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

/** On the phone: what the secure storage holds, read at start and kept in step with every write. */
const copies = new Map<SecureKey, string>();
const unread = new Set<SecureKey>();
let migration: Promise<void> | undefined;

/** The text of a secure key, empty when there is none. On the phone it is empty until the move at start has run. */
export const readSecure = (key: SecureKey) => (isNative() ? (copies.get(key) ?? '') : readStored(key));

/** Stores a text; an empty one removes the key. Never fails: the page's own copy serves on. */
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
 * The first step of every start: on the phone it moves the credentials of older versions into secure storage and reads
 * what lies there. Nothing may ask for a pairing before it is done.
 */
export async function migrateSecureStorage(): Promise<void> {
  writeStored(retiredTokenKey, '');
  if (!isNative()) return;
  migration ??= moveIntoShell();
  await migration;
}

/**
 * Reads once more what could not be read at start. Whoever changes a list waits for it first, or the change would
 * replace what still lies there unseen.
 */
export const rereadSecure = async () => void (await Promise.all([...unread].map(takeOver)));
