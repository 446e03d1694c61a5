import * as v from 'valibot';
import { registerNativePlugin, tell } from '~/core/native/bridge';
import { flagForm, storedStore, useStore } from '~/lib/store';

const plugin = registerNativePlugin<{ set(request: { on: boolean }): Promise<unknown> }>('Inspect');

/** Lets a computer that is connected to the phone inspect the page, or no longer. */
export const setWebViewInspectable = (on: boolean) => tell(() => plugin.set({ on }));

const inspectable = storedStore('mivora.chat.inspectable', v.boolean(), false, flagForm);

/** The user's choice whether the page may be inspected; it counts in advanced mode only. */
export const readInspectable = inspectable.get;
export const setInspectable = (on: boolean) => inspectable.set(on);
export const useInspectable = () => useStore(inspectable);
