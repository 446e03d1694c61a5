import { type DeviceEntry, type DevicesChanged, fetchDevices } from '~/core/api/devices/devices';
import { changesOver } from '~/core/net/routing/changesOver';
import type { Id } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';

export type DeviceList = Awaited<ReturnType<typeof fetchDevices>>;

const changes = changesOver<DeviceList>();

export const readDevices = (at: string, signal?: AbortSignal) => changes.read(at, () => fetchDevices({ at, signal }));

/** A server's devices, with what was changed here since it has listed them. */
export const { over: withChanges, useOver: useWithChanges } = changes;

const withFields = (id: Id, fields: Partial<DeviceEntry>) => (list: DeviceList) => ({
  ...list,
  devices: list.devices.map((device) => (device.id === id ? { ...device, ...fields } : device)),
});

/** Shows a device's fields as expected while a change is sent. */
export const expectFields = <A>(at: string, id: Id, expected: Partial<DeviceEntry>, send: () => Promise<A>) =>
  changes.make(at, withFields(id, expected), send);

/** Changes a device. From then on its fields show as the server has answered, or else as expected. */
export async function changeDevice<A extends Partial<DevicesChanged>>(
  at: string,
  device: DeviceEntry,
  expected: Partial<DeviceEntry>,
  send: () => Promise<A>,
): Promise<A> {
  const { id } = device;
  const answer = await send();
  const now = answer.devices?.find((one) => one.id === id) ?? { ...device, ...expected };
  const isChanged = ([name, value]: [string, unknown]) =>
    name in expected || (name !== 'last_seen' && !sameJson(value, device[name as keyof DeviceEntry]));
  changes.note(at, withFields(id, Object.fromEntries(Object.entries(now).filter(isChanged))));
  return answer;
}

export const noteRevoked = (at: string, id: Id) =>
  changes.note(at, (list) => ({ ...list, devices: list.devices.filter((device) => device.id !== id) }));
