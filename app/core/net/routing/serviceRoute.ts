import { serverInUse } from '~/core/pairing/pairings';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import {
  type NamedServer,
  type ServiceEntry,
  serviceOverrides,
  servicesChanged,
  servicesRegistry,
  servicesVersion,
} from './services';

const offlineMs = 60_000;
const offlineUntil = new Map<string, number>();

/** A server that did not answer is passed over for a minute. */
export function markServiceOffline(base: string): void {
  offlineUntil.set(base, Date.now() + offlineMs);
  servicesChanged();
  setTimeout(servicesChanged, offlineMs);
}

export const isServiceOffline = (base: string) => Date.now() < (offlineUntil.get(base) ?? 0);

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

/** Whether a path is this one or lies under it; a longer word is another path. */
export const isUnder = (path: string, root: string) =>
  path.startsWith(root) && ['', '/', '?'].includes(path.charAt(root.length));

export const serviceById = (id: string): ServiceEntry | null =>
  servicesRegistry()?.services.find((service) => service.id === id) ?? null;

export const serviceForPath = (path: string): ServiceEntry | null =>
  servicesRegistry()?.services.find(({ routes }) => routes.some((route) => route && isUnder(path, route))) ?? null;

/** The other server that answers a path as a service, null for the current one. */
export const serviceServerFor = (path: string) => routeDecision(serviceForPath(path)).at;

interface ServiceState {
  service: ServiceEntry | null;
  route: ServiceRoute;
}

/** What screens have read since the last change: the same state must stay the same object. */
const states = new Map<string, ServiceState>();
servicesVersion.subscribe(() => states.clear());

function serviceState(id: string): ServiceState {
  const known = states.get(id);
  if (known) return known;
  const service = serviceById(id);
  const state = { service, route: routeDecision(service) };
  states.set(id, state);
  return state;
}

/** A service and where it comes from, followed by screens. */
export const useService = (id: string) => useStore(servicesVersion, () => serviceState(id));
export const useServicesRegistry = () => useStore(servicesVersion, servicesRegistry);
