import { storedFlag, useStore } from '~/lib/store';

const ambient = storedFlag('mivora.chat.showAmbient');

/** Whether pictures that only set the mood of a reply are shown; those that tell something always are. */
export const readShowAmbient = ambient.get;
export const setShowAmbient = (on: boolean) => ambient.set(on);
export const useShowAmbient = () => useStore(ambient);
