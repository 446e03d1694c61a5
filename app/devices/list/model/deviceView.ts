import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';
import { deviceRoles } from './deviceLabels';

export const sortLabels = {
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
