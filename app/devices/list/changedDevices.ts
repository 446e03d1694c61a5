import { type DeviceEntry, type DevicesChanged, fetchDevices } from '~/core/api/devices/devices';
import { changesOver } from '~/core/net/routing/changesOver';
import type { Id } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';

export type DeviceList = Awaited<ReturnType<typeof fetchDevices>>;

const changes = changesOver<DeviceList>();

export const readDevices = (server: string, signal?: AbortSignal) =>
  changes.read(server, () => fetchDevices({ server, signal }));

/** The devices as a list that is sent whole is made of them. */
export const readDevicesToSend = (server: string) => changes.readToSend(server, () => fetchDevices({ server }));

/** A server's devices, with what was changed here since it has listed them. */
export const { over: withChanges, useOver: useWithChanges } = changes;

/** A device's changed fields, made of the device and of all devices as they were just read. */
export type DeviceChange = (now: DeviceEntry, devices: DeviceEntry[]) => Partial<DeviceEntry>;

const withFields = (id: Id, change: DeviceChange) => (list: DeviceList) => ({
  ...list,
  devices: list.devices.map((device) => (device.id === id ? { ...device, ...change(device, list.devices) } : device)),
});

/** Shows a device's fields as they will be while a change is sent. */
export const showChange = <A>(server: string, id: Id, change: DeviceChange, send: () => Promise<A>) =>
  changes.make(server, withFields(id, change), send);

/** These hold entries that somebody else may tick or untick meanwhile. */
const lists: string[] = ['pause_for', 'follow', 'follow_from', 'scope'] satisfies (keyof DeviceEntry)[];

/** Changes a device. From then on it shows as the server has answered, and its lists with this change made in them. */
export async function changeDevice<A extends Partial<DevicesChanged>>(
  server: string,
  device: DeviceEntry,
  change: DeviceChange,
  send: () => Promise<A>,
): Promise<A> {
  const answer = await send();
  const answered = answer.devices?.find(({ id }) => id === device.id);
  // It may tell more than was asked for: another kind, for example, brings other rules along.
  const told = Object.entries(answered ?? {}).filter(
    ([name, value]) =>
      name !== 'last_seen' && !lists.includes(name) && !sameJson(value, device[name as keyof DeviceEntry]),
  );
  changes.note(
    server,
    withFields(device.id, (...read) => ({ ...change(...read), ...Object.fromEntries(told) })),
  );
  return answer;
}

export const noteRevoked = (server: string, id: Id) =>
  changes.note(server, (list) => ({ ...list, devices: list.devices.filter((device) => device.id !== id) }));
