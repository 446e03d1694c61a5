/**
 * The only access to `localStorage` and `sessionStorage`. If storage is missing, full or blocked, values are kept in
 * memory for the life of the page.
 */
function safeStorage(area: 'localStorage' | 'sessionStorage') {
  const unstored = new Map<string, string>();
  return {
    read(key: string): string {
      try {
        return unstored.get(key) ?? globalThis[area].getItem(key) ?? '';
      } catch {
        return '';
      }
    },
    isReadable(): boolean {
      try {
        globalThis[area].getItem('');
        return true;
      } catch {
        return false;
      }
    },
    isRefused: (key: string) => unstored.has(key),
    keys(): string[] {
      try {
        return [...new Set([...Object.keys(globalThis[area]), ...unstored.keys()])];
      } catch {
        return [...unstored.keys()];
      }
    },
    write(key: string, text: string): void {
      unstored.delete(key);
      try {
        if (text) globalThis[area].setItem(key, text);
        else globalThis[area].removeItem(key);
      } catch {
        unstored.set(key, text);
      }
    },
  };
}

const device = safeStorage('localStorage');
const tab = safeStorage('sessionStorage');

/** The stored text of a key, empty when there is none. */
export const readStored = device.read;
/** Stores a text; an empty one removes the key. */
export const writeStored = device.write;
/** Whether the storage refused the last write of a key, whose value is then lost with the page. */
export const isWriteRefused = device.isRefused;
/** False where the browser blocks storage, so that every key reads as absent. */
export const isStorageReadable = device.isReadable;
/** As `readStored`, for what lives only as long as this tab. */
export const readTab = tab.read;
/** As `writeStored`, for what lives only as long as this tab. */
export const writeTab = tab.write;

/** The keys with a prefix, whether they live as long as the device or the tab. */
export const storedKeys = (prefix: string) => [...device.keys(), ...tab.keys()].filter((key) => key.startsWith(prefix));

/** Changes the stored texts with a prefix, of the device and of the tab. Calls `changed` for each key that did. */
export function rewriteStored(
  prefix: string,
  rewrite: (text: string, key: string) => string,
  changed: (key: string) => void,
): void {
  for (const area of [device, tab]) {
    for (const key of area.keys().filter((key) => key.startsWith(prefix))) {
      const text = area.read(key);
      const next = rewrite(text, key);
      if (next === text) continue;
      area.write(key, next);
      changed(key);
    }
  }
}
