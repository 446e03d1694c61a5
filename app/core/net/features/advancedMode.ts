import { storedFlag, useStore } from '~/lib/store';

/** Shows on this device what is otherwise kept out of the way, whatever a server says of some features. */
const advancedMode = storedFlag('mivora.chat.advanced');

export const isAdvancedMode = advancedMode.get;
export const setAdvancedMode = (on: boolean) => advancedMode.set(on);
export const useAdvancedMode = () => useStore(advancedMode);
