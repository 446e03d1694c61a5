import { readStored, writeStored } from '~/lib/storage';
import { isAppPath } from '~/lib/text';
import { isBubble } from '~/shell/bubble/bubble';
import { hasScreen } from '~/shell/nav/hasScreen';

const key = 'mivora.lastRoute';

/** Whether a query asks to pair this device: only the pairing page may take it, and its code works once. */
export function asksToPair(query: string): boolean {
  const keys = new URLSearchParams(query);
  return keys.has('pair') || keys.has('enrol');
}

/** Pairing pages, links that start something, and pages without a screen must never be restored at start. */
const isRestorable = (route: string) =>
  isAppPath(route) &&
  hasScreen(route) &&
  !/^(\/app)?\/(pairing|approve)|[?&](signin|pairtv)=/.test(route) &&
  !asksToPair(/\?.*/.exec(route)?.[0] ?? '');

/** Stores the route that the next start restores. A bubble stores nothing. */
export function rememberRoute(route: string): void {
  if (!isBubble() && isRestorable(route)) writeStored(key, route);
}

/** The last route shown; empty when that is home or unknown. */
export function lastRoute(): string {
  const route = readStored(key);
  return route !== '/' && isRestorable(route) ? route : '';
}
