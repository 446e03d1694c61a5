import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { get } from '~/core/net/call';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { isPaired } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { maybe, orNull, record, text, validEntries } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { storedStore, useStore } from '~/lib/store';

const kind = orNull(v.string());

const deviceRules = v.object({
  base: text,
  kind,
  values: v.record(v.string(), v.unknown()),
  /** Where each value comes from: "owner" when it was set for this very device. */
  sources: record(v.string()),
});

/** The current server's rules for this device, stored so that they apply immediately on the next start. */
type DeviceRules = v.InferOutput<typeof deviceRules>;

/** The fields of the server's response that make up the rules. */
export const deviceRulesAnswer = v.object({
  kind,
  rules: maybe(validEntries(v.object({ value: v.optional(v.unknown(), null), source: text }))),
});

const rules = storedStore('mivora.deviceRules', v.nullable(deviceRules), null);

export const readDeviceRules = rules.get;

/** Stores a server's rules for this device; a response without rules clears them. */
export function setDeviceRules(base: string, answer: v.InferOutput<typeof deviceRulesAnswer> | null): void {
  const given = Object.entries(answer?.rules ?? {});
  const next: DeviceRules | null = answer?.rules
    ? {
        base,
        kind: answer.kind,
        values: Object.fromEntries(given.map(([name, { value }]) => [name, value])),
        sources: Object.fromEntries(given.map(([name, { source }]) => [name, source])),
      }
    : null;
  if (!sameJson(next, rules.get())) rules.set(next);
}

/** The value of one rule; nothing when the server has set none. */
export const deviceRule = (name: string): unknown => rules.get()?.values[name];
export const useDeviceRule = (name: string): unknown => useStore(rules, (all) => all?.values[name]);

/** The demo has no agents that could start. */
export function useCanStartAgentChats(): boolean {
  const isAllowed = useDeviceRule('starts_agent_chats') !== false;
  return !useDemoMode() && isAllowed;
}

const homeRoutes = new Map<unknown, string>([
  ['threads_agents_first', '/chats'],
  ['stage', '/media'],
]);

/** The start page that the owner set for this device. Rules for a whole kind of device don't change it. */
export function homeRouteFromRules(): string {
  const held = rules.get();
  if (held?.sources.home !== 'owner') return '';
  return homeRoutes.get(held.values.home) ?? '';
}

/** Fetches this device's rules from the current server. On failure the existing rules stay. */
export async function refreshDeviceRules(): Promise<void> {
  if (!isPaired()) return;
  const base = currentServerBase();
  const before = readDeviceRules();
  const answer = await get('/device/rules', deviceRulesAnswer).catch((error) =>
    statusOf(error) === 404 ? null : undefined,
  );
  // Meanwhile the current server may have changed, or the user the rules.
  if (answer !== undefined && base === currentServerBase() && readDeviceRules() === before)
    setDeviceRules(base, answer);
}
