import * as v from 'valibot';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { formatLocale, type Translate } from '~/i18n/runtime';
import { type Id, validItems } from '~/lib/data/fields';
import { groupBy } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';
import { searchTest } from '~/lib/text';
import { deviceKinds, deviceRoles, kindLabel, roleLabel, roleOf } from './deviceLabels';

export const deviceSortLabels = {
  seen: 'devices.sortSeen',
  name: 'devices.sortName',
  paired: 'devices.sortPaired',
  kind: 'devices.sortKind',
} as const;

export const groupingLabels = {
  kind: 'devices.groupKind',
  role: 'devices.groupRole',
  person: 'devices.groupPerson',
  seen: 'devices.groupSeen',
  none: 'devices.groupNone',
} as const;

export const sorts = ['seen', 'name', 'paired', 'kind'] as const;
export const groupings = ['kind', 'role', 'person', 'seen', 'none'] as const;
export const filterNames = ['kind', 'role', 'person', 'seen'] as const;
export type FilterName = (typeof filterNames)[number];

/** The filter value for devices without a kind, or without an account. */
export const notGiven = '-';

const deviceView = v.object({
  sort: v.fallback(v.picklist(sorts), 'seen'),
  group: v.fallback(v.picklist(groupings), 'kind'),
  kind: v.fallback(v.string(), ''),
  role: v.fallback(v.picklist(['', ...deviceRoles]), ''),
  person: v.fallback(v.string(), ''),
  seen: v.fallback(v.picklist(['', 'week', 'stale']), ''),
});

/** How the list is sorted, grouped and filtered. An empty filter lets every device through. */
export type DeviceView = v.InferOutput<typeof deviceView>;
export type ViewChange = Partial<Record<keyof DeviceView, string>>;

export const readDeviceView = (params: URLSearchParams) => v.parse(deviceView, Object.fromEntries(params));

/** The page's URL parameters after a change of the view. Defaults are left out. */
export function withViewChange(params: URLSearchParams, change: ViewChange): URLSearchParams {
  const defaults: Record<string, string> = v.parse(deviceView, {});
  const next = new URLSearchParams(params);
  for (const [name, value] of Object.entries(change)) {
    if (value && value !== defaults[name]) next.set(name, value);
    else next.delete(name);
  }
  return next;
}

/** The folded groups, each as its grouping and its key: "kind:tv". */
export const foldedGroups = storedStore('mivora.devices.folded', validItems(v.string()), []);

const weekSeconds = 7 * 86_400;

const seenThisWeek = ({ last_seen: seen }: DeviceEntry, now: number) => seen > 0 && now - seen < weekSeconds;

/** The value by which a device is grouped and filtered; empty if it has none. */
function groupKeyOf(device: DeviceEntry, by: FilterName, now: number): string {
  if (by === 'seen') return seenThisWeek(device, now) ? 'week' : 'stale';
  return { kind: device.kind, role: roleOf(device), person: device.account }[by];
}

/** The name of a group, and of the filter that keeps only that group. */
export function groupLabel(t: Translate, by: FilterName, key: string): string {
  const value = key === notGiven ? '' : key;
  if (by === 'kind') return kindLabel(t, value) || t('devices.kindUnknown');
  if (by === 'role') return roleLabel(t, value);
  if (by === 'person') return value || t('devices.byCode');
  return t(value === 'week' ? 'devices.seenWeek' : 'devices.seenStale');
}

const fixedOrder = { kind: deviceKinds, role: deviceRoles, person: [], seen: ['week', 'stale'] };

/** The known groups come in their fixed order, then the others, then the one without a key. */
function groupRank(by: FilterName, key: string): number {
  const known: string[] = fixedOrder[by];
  return known.includes(key) ? known.indexOf(key) : known.length + (key ? 0 : 1);
}

const deviceMatchesFilter = (device: DeviceEntry, view: DeviceView, now: number) =>
  filterNames.every((name) => !view[name] || view[name] === (groupKeyOf(device, name, now) || notGiven));

function deviceMatchesText(t: Translate, device: DeviceEntry, query: string): boolean {
  const { name, account, kind, role, last_ip: address, id } = device;
  return searchTest(query)(name, account, kindLabel(t, kind), kind, roleLabel(t, role), address, String(id));
}

function deviceOrder(t: Translate, sort: DeviceView['sort'], self: Id, compare: Intl.Collator['compare']) {
  const orders: Record<typeof sort, (a: DeviceEntry, b: DeviceEntry) => number> = {
    seen: (a, b) => b.last_seen - a.last_seen,
    paired: (a, b) => b.created - a.created,
    kind: (a, b) => Number(!a.kind) - Number(!b.kind) || compare(kindLabel(t, a.kind), kindLabel(t, b.kind)),
    name: () => 0,
  };
  return (a: DeviceEntry, b: DeviceEntry) =>
    Number(b.id === self) - Number(a.id === self) || orders[sort](a, b) || compare(a.name, b.name);
}

export interface DeviceGroup {
  /** The grouping and the group's key, under which it is stored as folded. */
  id: string;
  label: string;
  rows: DeviceEntry[];
}

interface ListOptions {
  view: DeviceView;
  query: string;
  /** The id of this device, which always comes first. */
  self: Id;
  /** In seconds. */
  now: number;
}

/** Filters, sorts and groups the devices. */
export function groupDevices(t: Translate, devices: DeviceEntry[], options: ListOptions): DeviceGroup[] {
  const { view, query, self, now } = options;
  const { compare } = new Intl.Collator(formatLocale(), { sensitivity: 'base', numeric: true });
  const rows = devices
    .filter((device) => deviceMatchesFilter(device, view, now) && deviceMatchesText(t, device, query))
    .sort(deviceOrder(t, view.sort, self, compare));
  const by = view.group;
  if (by === 'none') return rows.length > 0 ? [{ id: 'none:', label: '', rows }] : [];
  return [...groupBy(rows, (row) => groupKeyOf(row, by, now))]
    .sort(([a], [b]) => groupRank(by, a) - groupRank(by, b) || compare(a, b))
    .map(([key, rows]) => ({ id: `${by}:${key}`, label: groupLabel(t, by, key), rows }));
}
