import type { AppPlugin } from '@capacitor/app';
import { call, fireAndForget, registerNativePlugin } from '~/core/device/bridge';
import { storedFlag, useStore } from '~/lib/store';

const plugin = registerNativePlugin<AppPlugin>('App');

/** The phone shell's version, with its build number if that adds information; null in a browser. */
export const shellVersion = () =>
  call(null, async () => {
    const { version, build } = await plugin.getInfo();
    if (!version) return null;
    return build && build !== version ? `${version} (${build})` : version;
  });

const inspector = registerNativePlugin<{ set(request: { on: boolean }): Promise<unknown> }>('Inspect');

/** Turns remote debugging of the page on or off. */
export const setWebViewInspectable = (on: boolean) => fireAndForget(() => inspector.set({ on }));

const inspectable = storedFlag('mivora.chat.inspectable');

/** The user's choice whether the page may be inspected; it counts in advanced mode only. */
export const setInspectable = (on: boolean) => inspectable.set(on);
export const useInspectable = () => useStore(inspectable);
