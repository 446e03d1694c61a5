import type { AppPlugin } from '@capacitor/app';
import { call, registerNativePlugin } from '~/core/native/bridge';

const plugin = registerNativePlugin<AppPlugin>('App');

/** The version of the phone shell, with its build where that tells more; null in a browser. */
export const shellVersion = () =>
  call(null, async () => {
    const { version, build } = await plugin.getInfo();
    if (!version) return null;
    return build && build !== version ? `${version} (${build})` : version;
  });
