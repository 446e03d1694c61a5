/*
 * Turns a stored device into the plain objects that requests are answered with. A rule's value is
 * looked up in three places in order: the owner's own choice, the setting for the device's kind,
 * then the first choice in the table. The stage state is derived from the automatic setting and
 * the current cast, and the listing entry joins both to the device's other fields. Nothing here
 * changes a device.
 */
import type { Device } from './DeviceRegistry';

interface Rule {
  id: string;
  label: string;
  /** The first is the default. */
  choices: unknown[];
  kinds: Record<string, unknown>;
}

export const ruleTable: Rule[] = [
  { id: 'notifications', label: 'Notifications', choices: ['on', 'quiet', 'off'], kinds: { tv: 'off' } },
  { id: 'speaks', label: 'Speaks replies', choices: ['on', 'room', 'when_asked', 'off'], kinds: { tv: 'room' } },
  { id: 'mic', label: 'Mic', choices: ['on', 'ask_phone', 'off'], kinds: { tv: 'ask_phone' } },
  { id: 'home', label: 'Opens on', choices: ['chats', 'threads_agents_first', 'stage'], kinds: { tv: 'stage' } },
  { id: 'starts_agent_chats', label: 'Starts agent chats', choices: [true, false], kinds: { tv: false } },
  { id: 'forget_unused', label: 'Forget it when unused', choices: ['never', '30d', '90d'], kinds: {} },
];

export const kindOf = ({ chosenKind, kind }: Device) => chosenKind || kind;

function ruleState(device: Device, { id, choices, kinds }: Rule) {
  if (device.ownRules[id] != null) return { value: device.ownRules[id], source: 'owner' };
  const ofKind = kinds[kindOf(device)];
  // Compared with undefined because a kind may set false: a tv without its own
  // `starts_agent_chats` gets false from 'kind', not the default true.
  return ofKind === undefined ? { value: choices[0], source: 'default' } : { value: ofKind, source: 'kind' };
}

export const rulesOf = (device: Device) =>
  Object.fromEntries(ruleTable.map((rule) => [rule.id, ruleState(device, rule)]));

export function stageOf({ stage_auto: auto, cast }: Device) {
  const idle = auto ? 'auto' : 'off';
  // The empty names come first so that a cast overwrites them; spreading a null cast adds nothing.
  return { by: '', by_name: '', ...cast, mode: cast ? 'on' : idle, auto, live: cast !== null };
}

/** A device as GET /devices lists it. */
export function deviceEntry(device: Device) {
  // What is named here stays out of `fields`, and so out of the listing. A new field of Device is
  // listed unless it is added here.
  const { token: _token, ownRules: _rules, cast: _cast, shows: _shows, chosenKind, ...fields } = device;
  const { mode, live, by, by_name } = stageOf(device);
  return {
    ...fields,
    kind: kindOf(device),
    kind_set_by: chosenKind ? 'owner' : undefined,
    follow: device.follow_from[0] ?? null,
    stage: mode,
    stage_live: live,
    stage_by: by,
    by,
    by_name,
    rules: rulesOf(device),
  };
}
