import { readStored, writeStored } from '~/lib/storage';
import { isAppPath } from '~/lib/text';
import { isBubble } from '~/shell/bubble/bubble';

const key = 'mivora.lastRoute';

/** Whether a query asks to pair this device: only the pairing page may take it, and its code works once. */
export function asksToPair(query: string): boolean {
  const keys = new URLSearchParams(query);
  return keys.has('pair') || keys.has('enrol');
}

/** Pairing is done when it is done: no later start may lead back into it. */
const mayReturnTo = (route: string) =>
  isAppPath(route) && !/^(\/app)?\/(pairing|approve)/.test(route) && !asksToPair(/\?.*/.exec(route)?.[0] ?? '');

/** Remembers a path with its query as the place that the next start opens; a bubble is none. */
export function rememberRoute(route: string): void {
  if (!isBubble() && mayReturnTo(route)) writeStored(key, route);
}

/** The place that was shown last; empty when that is home or unknown. */
export function lastRoute(): string {
  const route = readStored(key);
  return route !== '/' && mayReturnTo(route) ? route : '';
}
