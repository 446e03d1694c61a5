import { storedFlag, useStore } from '~/lib/store';

const audioMode = storedFlag('mivora.audioMode');

/** Whether the user wants the mode that works without looking at the screen. */
export const useAudioMode = () => useStore(audioMode);
export const setAudioMode = (on: boolean) => audioMode.set(on);
