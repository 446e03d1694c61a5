import { registerNativePlugin, tell } from '~/core/native/bridge';
import { storedFlag, useStore } from '~/lib/store';

const plugin = registerNativePlugin<{ set(request: { on: boolean }): Promise<unknown> }>('Inspect');

/** Lets a computer that is connected to the phone inspect the page, or no longer. */
export const setWebViewInspectable = (on: boolean) => tell(() => plugin.set({ on }));

const inspectable = storedFlag('mivora.chat.inspectable');

/** The user's choice whether the page may be inspected; it counts in advanced mode only. */
export const readInspectable = inspectable.get;
export const setInspectable = (on: boolean) => inspectable.set(on);
export const useInspectable = () => useStore(inspectable);
