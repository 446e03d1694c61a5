import { fireAndForget, registerNativePlugin } from '~/core/native/bridge';
import { storedFlag, useStore } from '~/lib/store';

const plugin = registerNativePlugin<{ set(request: { on: boolean }): Promise<unknown> }>('Inspect');

/** Turns remote debugging of the page on or off. */
export const setWebViewInspectable = (on: boolean) => fireAndForget(() => plugin.set({ on }));

const inspectable = storedFlag('mivora.chat.inspectable');

/** The user's choice whether the page may be inspected; it counts in advanced mode only. */
export const setInspectable = (on: boolean) => inspectable.set(on);
export const useInspectable = () => useStore(inspectable);
