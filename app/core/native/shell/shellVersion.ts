import type { AppPlugin } from '@capacitor/app';
import { call, registerNativePlugin } from '~/core/native/bridge';

const plugin = registerNativePlugin<AppPlugin>('App');

/** The phone shell's version, with its build number if that adds information; null in a browser. */
export const shellVersion = () =>
  call(null, async () => {
    const { version, build } = await plugin.getInfo();
    if (!version) return null;
    return build && build !== version ? `${version} (${build})` : version;
  });
