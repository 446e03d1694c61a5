import * as v from 'valibot';
import { get, post, whole } from '~/core/api/call';
import { deviceRulesAnswer } from '~/core/device/rules';
import { flag, flags, list, maybe, number, text, texts } from '~/lib/data/fields';
import { validItems } from '~/lib/data/schema';

const named = v.object({ id: v.string(), name: text });

const device = v.object({
  ...named.entries,
  ...texts('account', 'kind', 'kind_set_by', 'role', 'last_ip', 'stage'),
  created: number,
  last_seen: number,
  /** `enrol`: it may pair and revoke devices; `pause_here`: its sound pauses while someone talks. */
  ...flags('enrol', 'pause_here', 'stage_auto', 'stage_live'),
  /** Missing where the server knows no end, null for never. */
  expires_at: maybe(v.nullable(v.number())),
  /** Missing where the server knows no scopes, null for every chat. */
  scope: maybe(v.nullable(v.object({ projects: list(v.string()) }))),
  /** The devices it pauses for; none means all. */
  pause_for: list(v.string()),
  /** The devices whose view it mirrors, and the first of them. */
  follow_from: list(v.string()),
  follow: maybe(v.nullable(v.string())),
  stage_by: maybe(v.nullable(v.string())),
  rules: deviceRulesAnswer.entries.rules,
});

/** A device that is paired with a server. */
export type DeviceEntry = v.InferOutput<typeof device>;

const scopeChoices = { scope_choices: list(named) };

/** Every paired device; 403 where this one may not see them. `self` is this device there. */
export const fetchDevices = (signal?: AbortSignal) =>
  get('/devices', v.object({ devices: list(device), self: text, ...scopeChoices }), signal);

/** The new list after a change, where the server sends one. */
const changed = v.object({
  devices: maybe(validItems(device)),
  scope_choices: maybe(validItems(named)),
  name: text,
});

const change = (what: string, body: { id: string; [field: string]: unknown }) =>
  post(`/devices/${what}`, body, changed);

/** Null for never. */
export const setDeviceExpiry = (id: string, at: number | null) => change('expiry', { id, at });
/** Null for every chat. */
export const setDeviceScope = (id: string, projects: string[] | null) => change('scope', { id, projects });
export const revokeDevice = (id: string) => change('revoke', { id });
/** Null goes back to what the device says of itself. */
export const setDeviceKind = (id: string, kind: string | null) => change('kind', { id, kind });
/** A value of null goes back to the default. */
export const saveDeviceRules = (id: string, rules: Record<string, unknown>) => change('rules', { id, rules });
/** 409: a device cannot take its own role away. */
export const setDeviceRole = (id: string, role: string) => change('role', { id, role });
export const renameDevice = (id: string, name: string) => change('rename', { id, name });
/** Pauses what plays on a device while someone talks near the given ones; an empty list means near any. */
export const pauseDevice = (id: string, on: boolean, devices?: string[]) => change('pause', { id, on, for: devices });
/** 403: the other device has not allowed it. */
export const setFollowedPhones = (id: string, phones: string[]) => change('follow', { id, phones });

const ruleRow = v.object({
  id: v.string(),
  label: text,
  /** The values that may be set; none where the rule is fixed. */
  choices: list(v.unknown()),
  /** It belongs to the pairing and is offered nowhere else. */
  pairing: flag,
});
export type RuleRow = v.InferOutput<typeof ruleRow>;

/** The rules of this device, with the table of all that can be ruled. */
export const fetchDeviceRules = (signal?: AbortSignal) => {
  const answer = v.object({ ...deviceRulesAnswer.entries, kinds: list(v.string()), table: list(ruleRow) });
  return get('/device/rules', answer, signal);
};

/** Tells the server that this device shows a black screen while it talks. An older server takes no such report (404). */
export const reportBlackScreen = (on: boolean, device: string, session = '', reach?: string) =>
  post('/device/black', { on, device, session: session || undefined, reach }, whole, {
    keepalive: true,
    priority: 'low',
  });

/** What this device runs, as it tells the server. */
export interface BuildReport {
  build: string;
  /** The source that the page was built from. */
  sha: string;
  platform: 'android' | 'web';
  /** The version of the phone shell. */
  shell?: string;
  kind: string;
}

export const sendBuildReport = (report: BuildReport) => post('/device/app', report);

/** Whether this phone's other sound has to pause, and whether to ask again soon. */
export const fetchScreenState = (signal?: AbortSignal) =>
  get('/screen/now', v.object(flags('on', 'pause')), { signal, priority: 'low' });
