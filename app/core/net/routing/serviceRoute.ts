import { serverInUse } from '~/core/pairing/pairings';
import { own } from '~/lib/data/records';
import { derivedStore, useStore } from '~/lib/store';
import {
  type NamedServer,
  offlineUntil,
  type ServiceEntry,
  serviceOverrides,
  servicesRegistry,
  servicesVersion,
} from './services';

const offlineMs = 60_000;

/** Skips an unreachable server for a minute. */
export function markServiceOffline(base: string): void {
  const until = Date.now() + offlineMs;
  offlineUntil.set((all) => new Map(all).set(base, until));
  setTimeout(() => offlineUntil.set((all) => new Map([...all].filter(([, time]) => time > until))), offlineMs);
}

const isServiceOffline = (base: string) => Date.now() < (offlineUntil.get().get(base) ?? 0);

/** Where a service comes from. */
export interface ServiceRoute {
  /** The server that was chosen for it, null when nobody chose one. */
  want: NamedServer | null;
  /** Whose choice that is: this device's, or the home server's. */
  by: 'device' | 'home' | null;
  /** The other server that requests go to, null for the current one. */
  at: string | null;
  /** Why the chosen server is not used. */
  why: 'offline' | 'unpaired' | null;
}

export function routeDecision(service: ServiceEntry | null): ServiceRoute {
  const override = service?.allowed ? own(serviceOverrides(), service.id) : undefined;
  const want = override ?? service?.server;
  if (!want) return { want: null, by: null, at: null, why: null };
  const by = override ? 'device' : 'home';
  const server = serverInUse(want.base, want.server_id);
  if (!server) return { want, by, at: null, why: 'unpaired' };
  if (server.current) return { want, by, at: null, why: null };
  return isServiceOffline(server.base)
    ? { want, by, at: null, why: 'offline' }
    : { want, by, at: server.base, why: null };
}

/** Whether a path equals the root or is below it; "/musical" is not under "/music". */
export const isUnder = (path: string, root: string) =>
  path.startsWith(root) && ['', '/', '?'].includes(path.charAt(root.length));

export const serviceById = (id: string): ServiceEntry | null =>
  servicesRegistry()?.services.find((service) => service.id === id) ?? null;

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
  '/accounts/spotify',
  '/accounts/spotify-speaker',
  '/accounts/trakt',
];

const serviceForPath = (path: string): ServiceEntry | null => {
  const isRoute = (route: string) => isUnder(path, route) && serviceRoots.some((root) => isUnder(route, root));
  return servicesRegistry()?.services.find(({ routes }) => routes.some(isRoute)) ?? null;
};

/** The other server that answers a path as a service, null for the current one. */
export const serviceServerFor = (path: string) => routeDecision(serviceForPath(path)).at;

interface ServiceState {
  service: ServiceEntry | null;
  route: ServiceRoute;
}

/** Memoised until the next change, because `useStore` needs stable references. */
const states = derivedStore([servicesVersion], () => new Map<string, ServiceState>());

function serviceState(id: string): ServiceState {
  const known = states.get().get(id);
  if (known) return known;
  const service = serviceById(id);
  const state = { service, route: routeDecision(service) };
  states.get().set(id, state);
  return state;
}

/** A service and its route, for components. */
export const useService = (id: string) => useStore(servicesVersion, () => serviceState(id));
export const useServicesRegistry = () => useStore(servicesVersion, servicesRegistry);
