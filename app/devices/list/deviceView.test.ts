/*
 * Checks the device list from URL parameters to finished groups, with five devices that differ in
 * kind, role, account and times. The list helper reads the parameters, then filters, sorts and
 * groups with a fixed clock and with Zed as this device. The last test covers the way back, from a
 * changed view to the URL.
 */
import { expect, test } from 'vitest';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { translate, translateRich } from '~/i18n/runtime';
import { groupDevices, readDeviceView, withViewChange } from './deviceView';

const t = Object.assign(translate, { rich: translateRich });
/**
 * More than a week in seconds, so that now - week stays above 0, which would mean never seen.
 */
const now = 1_000_000;
const week = 7 * 86_400;

/**
 * The empty defaults stand for a device about which nothing is known; each test device states just
 * what sets it apart.
 */
const device = (name: string, fields: Partial<DeviceEntry>) =>
  ({
    id: name,
    name,
    account: '',
    kind: '',
    role: '',
    last_ip: '',
    created: 0,
    last_seen: 0,
    ...fields,
  }) as DeviceEntry;

/**
 * tv 10 was seen exactly a week ago, which already counts as stale because the limit is exclusive.
 * Its name next to TV 2 tests that case is ignored and that 2 sorts before 10.
 */
const devices = [
  device('tv 10', { kind: 'tv', account: 'beta', last_seen: now - week, created: 3 }),
  device('TV 2', { kind: 'tv', role: 'admin', account: 'Alpha', last_seen: now - 5, created: 1 }),
  device('Beamer', { kind: 'projector', role: 'guest', created: 2 }),
  device('Attic', {}),
  device('Zed', { kind: 'phone' }),
];

const list = (params: string, query = '') =>
  groupDevices(t, devices, { view: readDeviceView(new URLSearchParams(params)), query, self: 'Zed', now });

// Zed leads wherever it passes the filter. The unknown role=owner falls back to no filter, and "-"
// matches devices without a kind or account.
test.each([
  ['sort=seen', '', 'Zed, TV 2, tv 10, Attic, Beamer'],
  ['sort=name', '', 'Zed, Attic, Beamer, TV 2, tv 10'],
  ['sort=paired', '', 'Zed, tv 10, Beamer, TV 2, Attic'],
  ['sort=kind', '', 'Zed, Beamer, TV 2, tv 10, Attic'],
  ['role=owner', '', 'Zed, TV 2, tv 10, Attic, Beamer'],
  ['role=admin&person=-', '', 'Zed, Attic'],
  ['kind=-', '', 'Attic'],
  ['seen=week', '', 'TV 2'],
  ['', ' tv  ADMIN ', 'TV 2'],
])('%s with the text “%s” lists %s', (params, query, names) => {
  const rows = list(`group=none&${params}`, query).flatMap((group) => group.rows);
  expect(rows.map(({ name }) => name).join(', ')).toBe(names);
});

// Known keys come first in fixed order, then others such as projector, then the group without a
// key.
test.each([
  ['kind', ['Phone', 'TV', 'projector', 'Kind not known']],
  ['person', ['Alpha', 'beta', 'Paired with a code']],
  ['role', ['Admin', 'Guest']],
  ['seen', ['Seen this week', 'Not seen for a week']],
])('groups by %s come in order', (group, labels) => {
  expect(list(`group=${group}`).map(({ label }) => label)).toEqual(labels);
});

test('a default is taken out of the URL, and other parameters stay', () => {
  const params = new URLSearchParams('sort=name&group=role&device=tv&kind=tv');
  // sort and group return to their defaults and kind is emptied, so all three go; device is no
  // part of the view and stays.
  expect(String(withViewChange(params, { sort: 'seen', group: 'kind', kind: '', seen: 'week' }))).toBe(
    'device=tv&seen=week',
  );
});
