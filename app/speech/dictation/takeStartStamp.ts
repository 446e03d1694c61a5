import { readTab, writeTab } from '~/lib/storage';

const freshMs = 15_000;

/** Whether to act on a launch's wish to listen: only while it is fresh, and once per tab, also across a reload. */
export function takeStartStamp(key: string, stamp: number | undefined, now = Date.now()): boolean {
  if (!stamp || now - stamp > freshMs || readTab(key) === String(stamp)) return false;
  writeTab(key, String(stamp));
  return true;
}
