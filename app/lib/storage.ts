/**
 * The only deps to the page's key-value storage and to its per-tab twin. Where the storage is missing, full or
 * forbidden, what is written lasts as long as the page.
 */
function door(area: 'localStorage' | 'sessionStorage') {
  const unstored = new Map<string, string>();
  return {
    read(key: string): string {
      try {
        return unstored.get(key) ?? globalThis[area].getItem(key) ?? '';
      } catch {
        return '';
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
