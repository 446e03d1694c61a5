import * as v from 'valibot';
import { deviceRulesAnswer } from '~/core/native/rules';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, save } from '~/core/net/call';
import { currentServerBase } from '~/core/servers/serverBase';
import {
  flag,
  flags,
  type Id,
  id,
  idText,
  list,
  maybe,
  number,
  shownText,
  text,
  texts,
  validItems,
} from '~/lib/data/fields';

const named = v.object({ id, name: shownText });

/** A project to whose chats a device can be limited. */
export type ScopeChoice = v.InferOutput<typeof named>;

const device = v.object({
  ...named.entries,
  ...texts('account', 'kind', 'kind_set_by', 'role', 'last_ip', 'stage'),
  created: number,
  last_seen: number,
  /** `enrol`: it may pair and revoke devices; `pause_here`: its audio pauses while someone talks. */
  ...flags('enrol', 'pause_here', 'stage_auto', 'stage_live'),
  /** Null for never; absent if the server doesn't support expiry. */
  expires_at: maybe(v.nullable(v.number())),
  /** Null for all chats; absent if the server doesn't support scopes. */
  scope: maybe(v.nullable(v.object({ projects: list(id) }))),
  /** The devices it pauses for; none means all. */
  pause_for: list(id),
  /** The devices whose view it mirrors, and the first of them. */
  follow_from: list(id),
  follow: maybe(v.nullable(id)),
  stage_by: maybe(v.nullable(id)),
  rules: deviceRulesAnswer.entries.rules,
});

/** A device that is paired with a server. */
export type DeviceEntry = v.InferOutput<typeof device>;

const scopeChoices = { scope_choices: list(named) };

/** All paired devices; 403 if this one may not see them. `self` is the id of this device, as text. */
export const fetchDevices = (options?: CallOptions) =>
  get('/devices', v.object({ devices: list(device), self: v.fallback(idText, ''), ...scopeChoices }), options);

/** The new list after a change, where the server sends one. */
const changed = v.object({
  devices: maybe(validItems(device)),
  scope_choices: maybe(validItems(named)),
  name: text,
});

export type DevicesChanged = v.InferOutput<typeof changed>;

const change = (what: string, body: { id: Id; [field: string]: unknown }, options: ChangeOptions) =>
  save(`/devices/${what}`, body, changed, options);

/** Null for never. */
export const setDeviceExpiry = (id: Id, at: number | null, options: ChangeOptions) =>
  change('expiry', { id, at }, options);
/** Null for every chat. */
export const setDeviceScope = (id: Id, projects: Id[] | null, options: ChangeOptions) =>
  change('scope', { id, projects }, options);
export const revokeDevice = (id: Id, options: ChangeOptions) => post('/devices/revoke', { id }, changed, options);
/** Null restores the kind that the device reports. */
export const setDeviceKind = (id: Id, kind: string | null, options: ChangeOptions) =>
  change('kind', { id, kind }, options);
/** A value of null goes back to the default. */
export const saveDeviceRules = (id: Id, rules: Record<string, unknown>, options: ChangeOptions) =>
  change('rules', { id, rules }, options);
/** 409: a device cannot take its own role away. */
export const setDeviceRole = (id: Id, role: string, options: ChangeOptions) => change('role', { id, role }, options);
export const renameDevice = (id: Id, name: string, options: ChangeOptions) => change('rename', { id, name }, options);
/** Pauses what plays on a device while someone talks near the given ones; an empty list means near any. */
export const pauseDevice = (id: Id, on: boolean, devices: Id[] | undefined, options: ChangeOptions) =>
  change('pause', { id, on, for: devices }, options);
/** 403: the other device has not allowed it. */
export const setFollowedPhones = (id: Id, phones: Id[], options: ChangeOptions) =>
  change('follow', { id, phones }, options);

const ruleRow = v.object({
  id: v.string(),
  label: text,
  /** The allowed values; empty if the rule is fixed. */
  choices: list(v.unknown()),
  /** It belongs to the pairing and is offered nowhere else. */
  pairing: flag,
});
export type RuleRow = v.InferOutput<typeof ruleRow>;

/** This device's rules, with the list of all available rules. */
export const fetchDeviceRules = (options?: CallOptions) => {
  const answer = v.object({ ...deviceRulesAnswer.entries, kinds: list(v.string()), table: list(ruleRow) });
  return get('/device/rules', answer, options);
};

/** Reports that this device shows a black screen while speaking. Older servers respond with 404. */
export const reportBlackScreen = (on: boolean, device: string, session = '', reach?: string) =>
  post('/device/black', { on, device, session: session || undefined, reach }, rawAnswer, {
    server: currentServerBase(),
    keepalive: true,
    priority: 'low',
  });

/** The build that this device runs, as reported to the server. */
export interface BuildReport {
  build: string;
  /** The source that the page was built from. */
  sha: string;
  platform: 'android' | 'web';
  /** The version of the phone shell. */
  shell?: string;
  kind: string;
}

export const sendBuildReport = (report: BuildReport) =>
  post('/device/app', report, rawAnswer, { server: currentServerBase() });

/** Whether other audio on this phone must pause, and whether to poll again soon. */
export const fetchScreenState = (signal?: AbortSignal) =>
  get('/screen/now', v.object(flags('on', 'pause')), { signal, priority: 'low' });

/** Has a server tell its time, which the request layer takes from the answer. */
export const askServerTime = (server: string, signal?: AbortSignal) =>
  get('/dashboard', v.object({}), { server, signal });
