import { storedFlag, useStore } from '~/lib/store';

/** Shows advanced features on this device, regardless of some server flags. */
const advancedMode = storedFlag('mivora.chat.advanced');

export const setAdvancedMode = (on: boolean) => advancedMode.set(on);
export const useAdvancedMode = () => useStore(advancedMode);
