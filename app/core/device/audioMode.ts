import * as v from 'valibot';
import { flagForm, storedStore, useStore } from '~/lib/store';

const audioMode = storedStore('mivora.audioMode', v.boolean(), false, flagForm);

/** Whether the user wants the mode that works without looking at the screen. */
export const useAudioMode = () => useStore(audioMode);
export const setAudioMode = (on: boolean) => audioMode.set(on);
