import { addressOfKey, isOtherServerInUse } from '~/core/servers/pairings';
import { currentServerBase, isDemoMode } from '~/core/servers/serverBase';
import { own, sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { isSameServer, serverKeyAt } from './byServer';
import { isServiceOffline, markServiceOffline, routeDecision, type ServiceEntry, servicesRegistry } from './services';

/** Whether a path equals the root or is below it; "/musical" is not under "/music". */
const isUnder = (path: string, root: string) =>
  path.startsWith(root) && ['', '/', '?'].includes(path.charAt(root.length));

/** What a server may hand over to another one. Anything else, such as letting a device in, stays where it was shown. */
const serviceRoots = [
  '/music',
  '/podcasts',
  '/practice',
  '/media',
  '/watch',
  '/books',
  '/map',
  '/maps',
  '/org',
  '/calendar',
  '/contacts',
  '/people',
  '/accounts/trakt',
];

const rootOf = (path: string) => serviceRoots.find((root) => isUnder(path, root));

function serviceForPath(path: string): ServiceEntry | null {
  const isRoute = (route: string) => isUnder(path, route) && rootOf(route) !== undefined;
  return servicesRegistry()?.services.find(({ routes }) => routes.some(isRoute)) ?? null;
}

/** The server that gave what is on screen. */
interface Source {
  /** Its lasting key: it may move, and another one to its address. */
  server: string;
  /** The page that was open then. */
  page: number;
  /** The server in whose place it did so. */
  standsInFor: string | null;
}

/** By root. All of one service have the same. */
const sources = createStore<Readonly<Record<string, Source>>>({});

let openPage = 0;
export const currentPage = () => openPage;

/** Call it when the user opens a page: what that reads may come from other servers than before. */
export const notePageOpened = () => {
  openPage += 1;
};

/**
 * Whether a page goes on with the server that has given something to it. It does while that server is away, and also
 * while another one is chosen: what it shows must not mix. A stand-in ends with its reason.
 */
const isKept = ({ page, standsInFor }: Source) => page === openPage && (!standsInFor || isServiceOffline(standsInFor));

/**
 * The other server that a request for a service goes to, null for the current one. A read goes to where the page has its
 * things from, a change of them to where they were shown from, and what is new to the server that was chosen.
 */
export function serviceServerFor(path: string, purpose: 'read' | 'shown' | 'chosen' = 'read'): string | null {
  const root = rootOf(path);
  if (!root) return null;
  const source = purpose === 'chosen' ? undefined : own(sources.get(), root);
  if (source && !isDemoMode() && (purpose === 'shown' || isKept(source))) {
    if (source.server === serverKeyAt(currentServerBase())) return null;
    const from = addressOfKey(source.server);
    // A server that was removed since gets the change refused: no other one has the thing.
    if (purpose === 'shown' || isOtherServerInUse(from)) return from;
  }
  const route = routeDecision(serviceForPath(path));
  return purpose === 'read' ? route.server : route.chosen;
}

/** The server that the open page reads a service from, by any path of the service. */
export const serviceServer = (path: string): string => serviceServerFor(path) ?? currentServerBase();

/** The server that has given what was read last of a service. It gets the changes of that. */
export const shownServer = (path: string): string => serviceServerFor(path, 'shown') ?? currentServerBase();

/**
 * Lets the current server answer a read in place of the one that provides the service and is away, for a while. But not
 * among what that one has given to the page.
 */
export function standIn(path: string, base: string): boolean {
  if (!rootOf(path) || routeDecision(serviceForPath(path)).server !== base) return false;
  const hasGiven = Object.values(sources.get()).some((source) => source.server === serverKeyAt(base) && isKept(source));
  if (!hasGiven) markServiceOffline(base);
  return !hasGiven;
}

/** How often a page's things have begun to come from another server while it was open. */
const switches = createStore(0);

/** Notes which server has answered a read of a page. A late answer to the page before says nothing of the open one. */
export function noteSource(path: string, base: string, page = openPage): void {
  const root = rootOf(path);
  if (!root || page !== openPage) return;
  const service = serviceForPath(path);
  const { chosen } = routeDecision(service);
  const server = serverKeyAt(base);
  const source = { server, page, standsInFor: chosen && !isSameServer(chosen, base) ? chosen : null };
  const before = own(sources.get(), root);
  if (before && sameJson(before, source)) return;
  const given = serviceRoots.filter((other) => serviceForPath(other) === service);
  sources.set((all) => ({ ...all, ...Object.fromEntries(given.map((other) => [other, source])) }));
  if (before?.page === page && before.server !== server) switches.set((count) => count + 1);
}

/** A key for whatever shows the things of a service: it starts anew when they come from another server. */
export const useServiceKey = () => useStore(switches);
