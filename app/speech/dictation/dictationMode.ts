import * as v from 'valibot';
import { serverDictation } from '~/core/api/speech/speechSettings';
import { isNative } from '~/core/device/bridge';
import { canListen, hasWebSpeechRecognition } from '~/core/native/speech/canListen';
import { usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useLoad } from '~/lib/async/useLoad';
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

/** Whether this page can record the user. */
export const canRecord = () =>
  typeof MediaRecorder !== 'undefined' && typeof navigator.mediaDevices?.getUserMedia === 'function';

/** A browser without a recogniser can still dictate, unless the server says that it writes nothing down. */
async function canDictate(base: string): Promise<boolean> {
  if (await canListen()) return true;
  if (isNative() || !canRecord()) return false;
  const server = await serverDictation(base).catch(() => undefined);
  return !server || server.dictate || server.provider !== '';
}

/** Whether this device can dictate to the server of the page or thread around; false until that is known. */
export function useCanDictate(): boolean {
  const server = usePageServer();
  return useLoad(serverKeyAt(server), () => canDictate(server), { keepPrevious: true }).data ?? false;
}
