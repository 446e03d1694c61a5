import * as v from 'valibot';
import { callParsed, fireAndForget, registerNativePlugin, succeeds } from '~/core/device/bridge';
import { field, flag, list, orNull } from '~/lib/data/fields';

interface DeviceServerPlugin {
  log(request: { source: string }): Promise<unknown>;
  status(): Promise<unknown>;
  editContact(request: { lookup: string }): Promise<unknown>;
  open(request: { what: string }): Promise<unknown>;
}

/** The server that can run on the phone itself. */
const plugin = registerNativePlugin<DeviceServerPlugin>('DeviceServer');

/** The lines that the shell itself has logged under a source. */
export const deviceServerLog = (source: string) =>
  callParsed([], field('lines', list(v.string())), () => plugin.log({ source }));

const status = v.object({
  /** Termux, in which the server runs, is installed. */
  termux: flag,
  batteryExempt: flag,
  /** The server starts with the phone. */
  boot: flag,
  /** The phone kills background processes; null if unknown. */
  childLimit: orNull(v.boolean()),
});

export type DeviceServerStatus = v.InferOutput<typeof status>;

export const deviceServerStatus = () => callParsed(null, status, () => plugin.status());

/** Opens a contact in the phone's own contacts app; false where there is none. */
export const editPhoneContact = (lookup: string) => succeeds(() => plugin.editContact({ lookup }));

/** Opens a page of the phone's settings that the server depends on. */
export const openDeviceServerPage = (what: 'battery' | 'developer') => fireAndForget(() => plugin.open({ what }));
