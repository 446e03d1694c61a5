/**
 * The only doors to the page's key-value storage and to its per-tab twin. A storage that is missing, full or
 * forbidden reads as empty and swallows what is written: the app then merely forgets.
 */
const door = (area: 'localStorage' | 'sessionStorage') => ({
  read(key: string): string {
    try {
      return globalThis[area].getItem(key) ?? '';
    } catch {
      return '';
    }
  },
  write(key: string, text: string): void {
    try {
      if (text) globalThis[area].setItem(key, text);
      else globalThis[area].removeItem(key);
    } catch {
      // Nothing can be done about it here, and the page works on without the memory.
    }
  },
});

const device = door('localStorage');
const tab = door('sessionStorage');

/** The stored text of a key, empty when there is none. */
export const readStored = device.read;
/** Stores a text; an empty one removes the key. */
export const writeStored = device.write;
/** As `readStored`, for what lives only as long as this tab. */
export const readTab = tab.read;
/** As `writeStored`, for what lives only as long as this tab. */
export const writeTab = tab.write;
