const probeKey = 'mivora.storageProbe';

interface StoredItem {
  key: string;
  /** The length of the key and the value together. */
  chars: number;
}

export interface StorageReport {
  count: number;
  chars: number;
  /** The three largest items, largest first. */
  largest: StoredItem[];
  /** Why saving fails, if it does. */
  refused?: string;
}

type Area = Pick<Storage, 'length' | 'key' | 'getItem' | 'setItem' | 'removeItem'>;

const failureName = (thrown: unknown) => (thrown instanceof Error ? thrown.name || thrown.message : String(thrown));

function listItems(area: Area): StoredItem[] {
  return Array.from({ length: area.length }, (_, index) => area.key(index))
    .filter((key) => key !== null)
    .map((key) => ({ key, chars: key.length + (area.getItem(key) ?? '').length }))
    .sort((one, other) => other.chars - one.chars);
}

function tryWriting(area: Area): string | undefined {
  try {
    area.setItem(probeKey, 'x'.repeat(256));
    const kept = area.getItem(probeKey);
    area.removeItem(probeKey);
    return kept ? undefined : 'not kept';
  } catch (thrown) {
    return failureName(thrown);
  }
}

/** Measures the device's storage and tests that saving works. It bypasses `storage.ts`, which hides such failures. */
export function probeStorage(getArea = (): Area => localStorage): StorageReport {
  try {
    const area = getArea();
    const items = listItems(area);
    const chars = items.reduce((sum, item) => sum + item.chars, 0);
    return { count: items.length, chars, largest: items.slice(0, 3), refused: tryWriting(area) };
  } catch (thrown) {
    return { count: 0, chars: 0, largest: [], refused: failureName(thrown) };
  }
}

/** What browsers allow a page to store, in characters. */
const storageBudget = 5 * 1024 * 1024;

/** A stored character takes two bytes. */
export const kilobytes = (chars: number) => Math.round((chars * 2) / 1024);

export const percentFull = (chars: number) => Math.min(100, Math.round((chars / storageBudget) * 100));

export const isStorageInTrouble = ({ chars, refused }: StorageReport) =>
  refused !== undefined || percentFull(chars) >= 90;
