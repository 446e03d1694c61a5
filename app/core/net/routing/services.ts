import * as v from 'valibot';
import { get, whole } from '~/core/api/call';
import { pairingsVersion } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { filledText, flag, list, maybe, text } from '~/lib/data/fields';
import { validEntries, validItems } from '~/lib/data/schema';
import { readStored, writeStored } from '~/lib/storage';
import { createStore, parseStored, storedStore } from '~/lib/store';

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

/** A server as another one, or this device, names it. */
export type NamedServer = v.InferOutput<typeof namedServer>;

/** Something that a server offers and may leave to another one: music, maps … `routes` are the paths it answers. */
export type ServiceEntry = v.InferOutput<typeof serviceEntry>;

/** Which server provides what, as the current server says. */
export type ServicesRegistry = v.InferOutput<typeof servicesAnswer>;

/** Counts every change of what decides where a service comes from. */
export const servicesVersion = createStore(0);
export const servicesChanged = () => servicesVersion.set((version) => version + 1);
pairingsVersion.subscribe(servicesChanged);

export const onServicesChange = servicesVersion.subscribe;

const registries = new Map<string, ServicesRegistry | null>();
const registryKey = (base: string) => `mivora.services.${base}`;

function registryOf(base: string): ServicesRegistry | null {
  if (!base) return null;
  const held = registries.get(base);
  if (held !== undefined) return held;
  const stored = parseStored(readStored(registryKey(base)), v.nullable(servicesAnswer), null);
  registries.set(base, stored);
  return stored;
}

/** The current server's registry, null while it has none. */
export const servicesRegistry = () => registryOf(currentServerBase());

/** Takes over what a server has answered; an answer that is no registry changes nothing. */
export function storeServicesRegistry(base: string, answer: unknown): void {
  const registry = v.safeParse(servicesAnswer, answer);
  const text = JSON.stringify(registry.output);
  if (!registry.success || text === JSON.stringify(registryOf(base))) return;
  registries.set(base, registry.output);
  writeStored(registryKey(base), text);
  servicesChanged();
}

const askServices = oncePerMinute(async (base) => {
  const before = registryOf(base);
  const answer = await get('/settings/services', whole).catch(() => undefined);
  // What the user has chosen while the question was on its way is newer than its answer.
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
overrides.subscribe(servicesChanged);

/** This device's own choice of a server, by service. */
export type ServiceOverride = v.InferOutput<typeof overrideSchema>;
export const serviceOverrides = overrides.get;

export const setServiceOverride = (id: string, override: ServiceOverride | null) =>
  overrides.set(({ [id]: _, ...others }) => (override ? { ...others, [id]: override } : others));

/** The choices of a server that has moved follow it. */
export function moveServiceOverrides(oldBase: string, newBase: string): void {
  const chosen = Object.entries(overrides.get());
  if (!chosen.some(([, { base }]) => base === oldBase)) return;
  const follow = (override: ServiceOverride) => (override.base === oldBase ? { ...override, base: newBase } : override);
  overrides.set(Object.fromEntries(chosen.map(([id, override]) => [id, follow(override)])));
}
