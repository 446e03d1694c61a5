import { storedFlag, useStore } from '~/lib/store';

const voiceCheckOn = storedFlag('mivora.voiceCheck', true);
const tidyOfferOn = storedFlag('mivora.tidyOffer', true);

/** Whether this device has dictated words checked for sense before they send themselves. */
export const useVoiceCheckOn = () => useStore(voiceCheckOn);
export const setVoiceCheckOn = (on: boolean) => voiceCheckOn.set(on);

/** Whether this device offers a tidied version of messy messages to people. */
export const useTidyOfferOn = () => useStore(tidyOfferOn);
export const setTidyOfferOn = (on: boolean) => tidyOfferOn.set(on);
