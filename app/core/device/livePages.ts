import { readTab, writeTab } from '~/lib/storage';

const tabKey = 'mivora.page';
/** Without locks, as on plain http, a page that is silent for this long counts as ended. */
const silentMs = 2 * 60_000;
/** A page that has just started may not have its lock yet. */
const lockDelayMs = 1_000;

const lockOf = (id: string) => `mivora.page.${id}`;
const locksOf = () => globalThis.navigator?.locks;

let page: { id: string; before: string } | undefined;

/** This page, and the one that its tab showed before a reload. It holds a lock until it ends. */
function thisPage() {
  if (page) return page;
  page = { id: `${Date.now()}-${Math.random().toString(36).slice(2, 8)}`, before: readTab(tabKey) };
  writeTab(tabKey, page.id);
  void locksOf()?.request(lockOf(page.id), () => new Promise(() => {}));
  return page;
}

/** Identifies this page to the browser's other pages, which share its storage. */
export const pageId = () => thisPage().id;

/** Calls `ended` once the page with this id has ended. `since` is when it was last heard of, in ms. */
export function whenPageEnds(id: string, since: number, ended: () => void): void {
  const locks = locksOf();
  // This tab has reloaded, or is a copy of one that goes on.
  const isOwn = id === thisPage().before;
  if (locks) setTimeout(() => void locks.request(lockOf(id), ended), isOwn ? 0 : lockDelayMs);
  else if (isOwn) ended();
  else setTimeout(ended, Math.max(0, since + silentMs - Date.now()));
}

const lastWork = new Map<string, Promise<unknown>>();

/**
 * Does something while none of the browser's pages does anything else of that name, in the order in which it was asked.
 * Without locks, only this page counts.
 */
export function alone<T>(name: string, work: () => Promise<T>): Promise<T> {
  const locks = locksOf();
  if (locks) return locks.request(`mivora.alone.${name}`, work);
  const next = Promise.resolve(lastWork.get(name)).then(work, work);
  lastWork.set(name, next);
  return next;
}
