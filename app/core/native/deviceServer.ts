import * as v from 'valibot';
import { soundList } from '~/lib/schema';
import { call, registerNativePlugin } from './bridge';

interface DeviceServerPlugin {
  log(request: { source: string }): Promise<unknown>;
}

/** The server that can run on the phone itself. */
const plugin = registerNativePlugin<DeviceServerPlugin>('DeviceServer');

const logAnswer = v.object({ lines: soundList(v.string()) });

/** The lines that the shell itself has logged under a source. */
export const deviceServerLog = (source: string) =>
  call<string[]>([], async () => v.parse(logAnswer, await plugin.log({ source })).lines);
