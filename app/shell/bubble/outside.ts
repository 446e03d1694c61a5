import { cachedTarget, cacheTargets, loadCachedTargets } from '~/core/cache/lists';
import { openBubble, openInFullApp } from '~/core/native/notify/bubbles';
import { fetchTargets } from '~/core/sessions/reads/across';
import { isRoom } from '~/core/sessions/rowKinds';
import { currentBubble, threadInPath } from './bubble';

/** A place inside the app, as the router has it. */
interface AppPlace {
  pathname: string;
  search: string;
  hash: string;
}

type Destination =
  | { kind: 'bubble'; session: string; title: string /** A chat with people. */; room: boolean }
  | { kind: 'app'; route: string };

const routeOf = ({ pathname, search, hash }: AppPlace) => pathname + search + hash;

/**
 * Where a place opens that the bubble does not show itself: a thread in a bubble of its own, anything else in the full
 * app. A bubble can only tell the shell of threads on the current server.
 */
export function bubbleDestination(place: AppPlace): Destination {
  const thread = threadInPath(place.pathname);
  const elsewhere = new URLSearchParams(place.search).has('server') || currentBubble()?.server !== undefined;
  if (!thread || thread.rest || elsewhere) return { kind: 'app', route: routeOf(place) };
  const row = cachedTarget(thread.session);
  return { kind: 'bubble', session: thread.session, title: row?.title ?? '', room: isRoom(row) };
}

/** The same, with the thread's title asked for where this page does not know it. */
async function findDestination(place: AppPlace): Promise<Destination> {
  await loadCachedTargets();
  const known = bubbleDestination(place);
  if (known.kind === 'app' || known.title) return known;
  const list = await fetchTargets().catch(() => undefined);
  if (!list) return known;
  cacheTargets(list);
  return bubbleDestination(place);
}

/** Opens a place beside the bubble, which stays on its thread. */
export async function openOutsideBubble(place: AppPlace): Promise<void> {
  const to = await findDestination(place);
  if (to.kind === 'bubble' && (await openBubble(to.session, to.title, to.room)) === 'ok') return;
  await openInFullApp(routeOf(place));
}
