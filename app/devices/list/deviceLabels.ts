/*
 * Turns the kinds, roles, rules and times of devices into text for the interface, and works out
 * which kinds and rules to offer. The maps tie server values to translation keys, and labelFrom
 * looks a value up in them, so a value the maps lack needs a fallback. The key order of the kind
 * and role maps also sets the order of pickers and groups. The rule functions accept a missing or
 * empty table, so the settings still show something for a server that sends none.
 */
import type { DeviceEntry, RuleRow } from '~/core/api/devices/devices';
import { formatSeenAgo } from '~/i18n/formatAgo';
import { labelFrom } from '~/i18n/labelFrom';
import { formatDate, type Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const kindLabels = {
  phone: 'devices.kindPhone',
  tablet: 'devices.kindTablet',
  tv: 'devices.kindTv',
  computer: 'devices.kindComputer',
} as const;

const roleLabels = { admin: 'devices.roleAdmin', member: 'devices.roleMember', guest: 'devices.roleGuest' } as const;

/**
 * Needs the same keys as roleLabels; a role without a hint here gets an empty one from roleHint.
 */
const roleHints = {
  admin: 'devices.roleAdminHint',
  member: 'devices.roleMemberHint',
  guest: 'devices.roleGuestHint',
} as const;

const ruleLabels = {
  notifications: 'devices.ruleNotifications',
  speaks: 'devices.ruleSpeaks',
  mic: 'devices.ruleMic',
  follow_phone: 'devices.ruleFollowPhone',
  home: 'devices.ruleHome',
  local_bridges: 'devices.ruleLocalBridges',
  starts_agent_chats: 'devices.ruleStartsAgentChats',
  private_threads: 'devices.rulePrivateThreads',
  speakers: 'devices.ruleSpeakers',
  home_network_only: 'devices.ruleHomeOnly',
  forget_unused: 'devices.ruleForgetUnused',
} as const;

/**
 * Keys are the values as strings, so the boolean true is found under 'true'. One map serves all
 * rules, so a value reads the same in each.
 */
const ruleValueLabels = {
  on: 'devices.valueOn',
  quiet: 'devices.valueQuiet',
  off: 'devices.valueOff',
  room: 'devices.valueRoom',
  when_asked: 'devices.valueWhenAsked',
  ask_phone: 'devices.valueAskPhone',
  chats: 'devices.valueChats',
  thread_canvas: 'devices.valueThreadCanvas',
  stage: 'devices.valueStage',
  threads_agents_first: 'devices.valueAgentsFirst',
  true: 'devices.valueYes',
  false: 'devices.valueNo',
  '30d': 'devices.value30d',
  '90d': 'devices.value90d',
  never: 'devices.valueNever',
} as const;

/**
 * Object.keys keeps the order in which the map is written, and groupRank takes its ranks from it:
 * phone is 0, tv is 2. Reordering kindLabels reorders the groups.
 */
export const deviceKinds = Object.keys(kindLabels);
/**
 * Also the list of roles that the view accepts from the URL, so a role added to roleLabels becomes
 * a valid filter.
 */
export const deviceRoles = Object.keys(roleLabels);

/** On a server without roles every device is an admin's. */
export const roleOf = ({ role }: DeviceEntry) => role || 'admin';

export const kindLabel = (t: Translate, kind: string) => labelFrom(t, kindLabels, kind);
export const roleLabel = (t: Translate, role: string) => labelFrom(t, roleLabels, role);
/**
 * The empty fallback keeps an unknown role from showing its raw name as a hint.
 */
export const roleHint = (t: Translate, role: string) => labelFrom(t, roleHints, role, '');

/**
 * A rule without a translation shows the label the server gave it, or its id if that label is
 * empty.
 */
export const ruleLabel = (t: Translate, { id, label }: RuleRow) => labelFrom(t, ruleLabels, id, label || id);

/**
 * Null is handled first, because String(null) would be looked up as the word 'null'.
 */
export const ruleValueLabel = (t: Translate, value: unknown) =>
  value === null ? t('devices.valueNone') : labelFrom(t, ruleValueLabels, String(value));

/** When a device was last used; both times in seconds. */
export const seenText = (t: Translate, lastSeen: number, now: number) =>
  lastSeen ? t('devices.seen', { when: formatSeenAgo(t, now - lastSeen) }) : t('devices.neverSeen');

/** Empty for a time that is no date. */
export function pairedDate(seconds: number): string {
  const date = new Date(seconds * 1_000);
  // NaN > 0 is false, so an unreadable time gives an empty text instead of reaching formatDate; 0
  // and negative times do the same.
  return date.getTime() > 0 ? formatDate(date, { day: 'numeric', month: 'short', year: 'numeric' }) : '';
}

/** The kinds and rules that a server knows. */
export interface RuleTable {
  kinds: string[];
  table: RuleRow[];
}

/**
 * An empty list counts as no list, so the kind picker is never left without kinds.
 */
export const offeredKinds = (rules?: RuleTable) => (rules?.kinds.length ? rules.kinds : deviceKinds);

/** A device's rules with their values. Without a table they are listed by id and cannot be changed. */
export function shownRules({ rules: values = {} }: DeviceEntry, rules?: RuleTable) {
  // The empty choices are what make RuleLine disable its select.
  const bare = (id: string): RuleRow => ({ id, label: id, choices: [], pairing: false });
  const rows = rules?.table.length ? rules.table : Object.keys(values).map(bare);
  // Drops rows for which the device has no value, and rows marked as pairing. What is left joins
  // the row with the device's own state, such as its value and source.
  return rows.flatMap((row) => {
    const state = own(values, row.id);
    return state && !row.pairing ? { row, ...state } : [];
  });
}
