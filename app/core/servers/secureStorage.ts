import { hasPlugin, registerNativePlugin } from '~/core/device/bridge';
import { isStorageReadable, isWriteRefused, readStored, writeStored } from '~/lib/storage';
import { sleep } from '~/lib/time';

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

/** Where there is none, as in a browser, the secure keys are stored like all others. */
const hasSecureStore = () => hasPlugin('SecureStore');

/** On the phone: an in-memory copy of secure storage, read at start and updated on every write. */
const copies = new Map<SecureKey, string>();
const unread = new Set<SecureKey>();
let migration: Promise<void> | undefined;

const isInShell = (key: string): key is SecureKey => hasSecureStore() && secureKeys.some((one) => one === key);

const readEntry = (key: string) => (isInShell(key) ? (copies.get(key) ?? '') : readStored(key));

/** The value of a secure key, or an empty string. On the phone it is empty until `migrateSecureStorage` has run. */
export const readSecure: (key: SecureKey) => string = readEntry;

/** Secure storage may be busy, and work a moment later. */
async function askAgain<T>(ask: () => Promise<T>): Promise<T> {
  for (const waitMs of [300, 1_500]) {
    try {
      return await ask();
    } catch {
      await sleep(waitMs);
    }
  }
  return ask();
}

/** Hands a key's present text to the phone: by the second attempt there may be a newer one. */
const storeCopy = (key: SecureKey) =>
  askAgain(() => {
    const value = copies.get(key);
    return value ? plugin.set({ key, value }) : plugin.remove({ key });
  });

/** A text by its secure key, or by another key of the browser's storage. An empty one removes the key. */
export type StoredEntry = readonly [key: string, text: string];

/** Applies a text to this page. Returns false if the browser's storage is full. */
function apply([key, text]: StoredEntry): boolean {
  if (isInShell(key)) {
    copies.set(key, text);
    unread.delete(key);
    return true;
  }
  writeStored(key, text);
  // Where the browser blocks storage altogether, values last as long as the page.
  return !isWriteRefused(key) || !isStorageReadable();
}

/** Stores an applied text on the phone. What that refuses lasts as long as the page. */
async function persist(key: string): Promise<void> {
  if (isInShell(key)) await storeCopy(key).catch(() => {});
}

/** Stores a value; an empty one removes the key. Never rejects: what can't be stored lasts as long as the page. */
export async function writeSecure(key: SecureKey, text: string): Promise<void> {
  apply([key, text]);
  await persist(key);
}

/** Stores all entries, which apply at once, or none of them if the storage is full. Resolves to whether it did. */
export async function writeTogether(entries: StoredEntry[]): Promise<boolean> {
  const before = entries.map(([key]): StoredEntry => [key, readEntry(key)]);
  const growth = ([key, text]: StoredEntry) => text.length - readEntry(key).length;
  // What gets shorter is never refused. It comes last, so that nothing has to grow again to be restored.
  const inOrder = [...entries].sort((one, other) => growth(other) - growth(one));
  if (!inOrder.every(apply)) {
    for (const entry of before) apply(entry);
    return false;
  }
  for (const [key] of entries) await persist(key);
  return true;
}

async function takeOver(key: SecureKey): Promise<void> {
  try {
    const { value } = await askAgain(() => plugin.get({ key }));
    // It may have been written meanwhile.
    if (!unread.has(key)) return;
    const old = readStored(key);
    copies.set(key, value || old);
    if (old && !value) await storeCopy(key);
    writeStored(key, '');
    unread.delete(key);
  } catch {
    // It stays unread.
  }
}

async function moveIntoShell(): Promise<void> {
  plugin.remove({ key: retiredTokenKey }).catch(() => {});
  for (const key of secureKeys) unread.add(key);
  await rereadSecure();
}

/**
 * Must finish before any pairing is read. On the phone it moves credentials of older versions into secure storage and
 * loads its contents.
 */
export async function migrateSecureStorage(): Promise<void> {
  writeStored(retiredTokenKey, '');
  if (!hasSecureStore()) return;
  migration ??= moveIntoShell();
  await migration;
}

/**
 * Retries the keys that could not be read at start. Await it before changing a list, or the write could overwrite
 * unread entries.
 */
export const rereadSecure = async () => void (await Promise.all([...unread].map(takeOver)));
