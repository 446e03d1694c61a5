import { storedFlag, useStore } from '~/lib/store';

const ambient = storedFlag('mivora.chat.showAmbient');

/** Whether decorative pictures in replies are shown; informative ones always are. */
export const setShowAmbient = (on: boolean) => ambient.set(on);
export const useShowAmbient = () => useStore(ambient);
