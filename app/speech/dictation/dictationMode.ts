import * as v from 'valibot';
import { isNative } from '~/core/native/bridge';
import { hasWebSpeechRecognition } from '~/core/native/speech/webListen';
import { storedStore, textCodec, useStore } from '~/lib/store';

const allModes = ['transcribe', 'phone', 'keyboard'] as const;

/** Who turns speech into text: the server, the device's recogniser, or the keyboard's own mic. */
export type DictationMode = (typeof allModes)[number];

const chosen = storedStore<DictationMode>('mivora.dictationMode', v.picklist(allModes), 'transcribe', textCodec);

/** Whether this device has a recogniser of its own. */
const phoneRecogniserHere = () => isNative() || hasWebSpeechRecognition();

const worksHere = (mode: DictationMode) => mode !== 'phone' || phoneRecogniserHere();
const orDefault = (mode: DictationMode) => (worksHere(mode) ? mode : 'transcribe');

/** The modes that this device offers. */
export const dictationModes = () => allModes.filter(worksHere);

export const currentDictationMode = () => orDefault(chosen.get());
export const useDictationMode = () => useStore(chosen, orDefault);
export const setDictationMode = (mode: DictationMode) => chosen.set(mode);
