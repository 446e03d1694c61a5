import * as v from 'valibot';
import { flagForm, storedStore, useStore } from '~/lib/store';

const ambient = storedStore('mivora.chat.showAmbient', v.boolean(), false, flagForm);

/** Whether pictures that only set the mood of a reply are shown; those that tell something always are. */
export const readShowAmbient = ambient.get;
export const setShowAmbient = (on: boolean) => ambient.set(on);
export const useShowAmbient = () => useStore(ambient);
