import * as v from 'valibot';
import { get, rawAnswer, save } from '~/core/net/call';
import { pairingStore } from '~/core/servers/pairingStore';
import { serverInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { filledText, flag, list, maybe, text, validEntries, validItems } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { createStore, derivedStore, storedByKey, storedStore, useStore } from '~/lib/store';
import { serverKeyAt } from './byServer';
import { changesOver } from './changesOver';
import { knownMove } from './moved';

const namedServer = v.object({ base: v.string(), server_id: text, name: text });

const serviceEntry = v.object({
  id: v.string(),
  label: text,
  routes: validItems(v.string()),
  server: maybe(namedServer),
  allowed: flag,
});

const servicesAnswer = v.object({
  this: maybe(v.looseObject(namedServer.entries)),
  choices: list(v.object({ ...namedServer.entries, this: flag })),
  services: validItems(serviceEntry),
});

/** A reference to a server, from another server or from this device. */
export type NamedServer = v.InferOutput<typeof namedServer>;

/** A service that a server may delegate to another: music, maps … `routes` are the paths it handles. */
export type ServiceEntry = v.InferOutput<typeof serviceEntry>;

/** Which server provides what, as the current server says. */
export type ServicesRegistry = v.InferOutput<typeof servicesAnswer>;

const registries = storedByKey('mivora.services.', v.nullable(servicesAnswer), null);
const registryOf = (base: string) => (base ? registries.get(serverKeyAt(base)) : null);

/** The current server's registry, null while it has none. */
export const servicesRegistry = () => registryOf(currentServerBase());

/** Stores a server's registry; an invalid response is ignored. */
export function storeServicesRegistry(base: string, answer: unknown): void {
  const registry = v.safeParse(servicesAnswer, answer);
  if (registry.success) registries.set(serverKeyAt(base), registry.output);
}

const changes = changesOver<ServicesRegistry>();

/** Which server provides which service, as the home server has chosen. */
const fetchRegistry = (server: string) =>
  changes.readOver(server, async () => v.parse(servicesAnswer, await get('/settings/services', rawAnswer, { server })));

/** Null leaves the service with the home server itself. */
export async function setServiceServer(
  service: string,
  server: { base: string; server_id: string; name: string } | null,
  home: string,
): Promise<unknown> {
  const answer = await save('/settings/services', { service, server }, rawAnswer, { server: home });
  const change = (one: ServiceEntry) => (one.id === service ? { ...one, server: server ?? undefined } : one);
  changes.note(home, (now) => ({ ...now, services: now.services.map(change) }));
  return answer.services ? answer : fetchRegistry(home);
}

const askServices = oncePerMinute(async (base) => storeServicesRegistry(base, await fetchRegistry(base)));

/** Asks the current server for its registry, at most once a minute unless forced. A failure keeps the one held. */
export const refreshServices = (force = false): Promise<void> => askServices(currentServerBase(), force);

const overrideSchema = v.object({ ...namedServer.entries, base: filledText });
const overrides = storedStore('mivora.chat.serviceOverrides', validEntries(overrideSchema), {});

/** The unreachable servers that are skipped for now, each once for every time that this was found. */
const offline = createStore<readonly string[]>([]);

/** A token that changes whenever a service may come from another server than before. */
export const servicesVersion = derivedStore([pairingStore, registries.changes, overrides, offline]);

/** This device's own choice of a server, by service. */
export type ServiceOverride = v.InferOutput<typeof overrideSchema>;
export const serviceOverrides = overrides.get;

export const setServiceOverride = (id: string, override: ServiceOverride | null) =>
  overrides.set(({ [id]: _, ...others }) => (override ? { ...others, [id]: override } : others));

const offlineMs = 60_000;

/** Skips an unreachable server for a minute. */
export function markServiceOffline(base: string): void {
  offline.set((all) => [...all, base]);
  setTimeout(() => offline.set((all) => all.toSpliced(all.indexOf(base), 1)), offlineMs);
}

export const isServiceOffline = (base: string) => offline.get().includes(base);

/** Where a service comes from. */
export interface ServiceRoute {
  /** The server that was chosen for it, null when nobody chose one. */
  want: NamedServer | null;
  /** Whose choice that is: this device's, or the home server's. */
  by: 'device' | 'home' | null;
  /** The other server that was chosen and is paired here, null for the current one. It gets what is new. */
  chosen: string | null;
  /** The server in use: `chosen`, but null while the current server stands in for it. */
  server: string | null;
  /** Why the chosen server is not used. */
  why: 'offline' | 'unpaired' | null;
}

export function routeDecision(service: ServiceEntry | null): ServiceRoute {
  const override = service?.allowed ? own(serviceOverrides(), service.id) : undefined;
  const want = override ?? service?.server;
  const here = { chosen: null, server: null, why: null };
  if (!want) return { want: null, by: null, ...here };
  const by = override ? 'device' : 'home';
  // The home server may know it by an earlier address.
  const server = serverInUse(knownMove(want.base) ?? want.base, want.server_id);
  if (!server) return { want, by, ...here, why: 'unpaired' };
  if (server.current) return { want, by, ...here };
  const chosen = server.base;
  return isServiceOffline(chosen)
    ? { want, by, chosen, server: null, why: 'offline' }
    : { want, by, chosen, server: chosen, why: null };
}

const serviceById = (id: string): ServiceEntry | null =>
  servicesRegistry()?.services.find((service) => service.id === id) ?? null;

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
