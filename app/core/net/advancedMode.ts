import * as v from 'valibot';
import { flagForm, storedStore, useStore } from '~/lib/store';

/** Shows on this device what is otherwise kept out of the way, whatever a server says of some features. */
const advancedMode = storedStore('mivora.chat.advanced', v.boolean(), false, flagForm);

export const isAdvancedMode = advancedMode.get;
export const setAdvancedMode = (on: boolean) => advancedMode.set(on);
export const useAdvancedMode = () => useStore(advancedMode);
