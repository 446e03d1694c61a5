import * as v from 'valibot';
import { fetchServiceSettings } from '~/core/api/server/serverSetup';
import { pairingStore } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { filledText, flag, list, maybe, text } from '~/lib/data/fields';
import { validEntries, validItems } from '~/lib/data/schema';
import { createStore, derivedStore, storedByKey, storedStore } from '~/lib/store';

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
const registryOf = (base: string) => (base ? registries.get(base) : null);

/** The current server's registry, null while it has none. */
export const servicesRegistry = () => registryOf(currentServerBase());

/** Stores a server's registry; an invalid response is ignored. */
export function storeServicesRegistry(base: string, answer: unknown): void {
  const registry = v.safeParse(servicesAnswer, answer);
  if (registry.success) registries.set(base, registry.output);
}

const askServices = oncePerMinute(async (base) => {
  const before = registryOf(base);
  const answer = await fetchServiceSettings().catch(() => undefined);
  // A choice the user made during the request is newer than its response.
  if (registryOf(base) === before) storeServicesRegistry(base, answer);
});

/** Asks the current server for its registry, at most once a minute unless forced. A failure keeps the one held. */
export async function refreshServices(force = false): Promise<ServicesRegistry | null> {
  const base = currentServerBase();
  await askServices(base, force);
  return registryOf(base);
}

const overrideSchema = v.object({ ...namedServer.entries, base: filledText });
const overrides = storedStore('mivora.chat.serviceOverrides', validEntries(overrideSchema), {});

/** Until when (ms) each unreachable server is skipped. */
export const offlineUntil = createStore<ReadonlyMap<string, number>>(new Map());

/** A token that changes whenever a service may come from another server than before. */
export const servicesVersion = derivedStore([pairingStore, registries.changes, overrides, offlineUntil]);

/** This device's own choice of a server, by service. */
export type ServiceOverride = v.InferOutput<typeof overrideSchema>;
export const serviceOverrides = overrides.get;

export const setServiceOverride = (id: string, override: ServiceOverride | null) =>
  overrides.set(({ [id]: _, ...others }) => (override ? { ...others, [id]: override } : others));

/** Updates the overrides after a server has moved. */
export function moveServiceOverrides(oldBase: string, newBase: string): void {
  const chosen = Object.entries(overrides.get());
  if (!chosen.some(([, { base }]) => base === oldBase)) return;
  const follow = (override: ServiceOverride) => (override.base === oldBase ? { ...override, base: newBase } : override);
  overrides.set(Object.fromEntries(chosen.map(([id, override]) => [id, follow(override)])));
}
