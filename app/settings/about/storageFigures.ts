import type { StorageReport } from '~/lib/probeStorage';

/** What browsers allow a page to store, in characters. */
const storageBudget = 5 * 1024 * 1024;

/** A stored character takes two bytes. */
export const kilobytes = (chars: number) => Math.round((chars * 2) / 1024);

export const percentFull = (chars: number) => Math.min(100, Math.round((chars / storageBudget) * 100));

export const isStorageInTrouble = ({ chars, refused }: StorageReport) =>
  refused !== undefined || percentFull(chars) >= 90;
