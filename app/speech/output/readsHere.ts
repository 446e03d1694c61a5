import { onSpeechSounding, speechStatus } from '~/core/native/speech/speech';
import { browserVoice } from './browserVoice';

/** Whether this device, and not another one, is what reads aloud now. */
export async function readsHere(): Promise<boolean> {
  if (browserVoice.get().state === 'reads') return true;
  const phone = await speechStatus();
  return Boolean(phone?.enabled && phone.running && phone.playing);
}

/** Calls the listener when this device begins to read aloud. Returns an unsubscribe function. */
export function onReadingHere(listener: () => void): () => void {
  let before = browserVoice.get().state;
  const follow = () => {
    const { state } = browserVoice.get();
    if (state === 'reads' && state !== before) listener();
    before = state;
  };
  const stops = [onSpeechSounding(listener), browserVoice.subscribe(follow)];
  return () => {
    for (const stop of stops) stop();
  };
}
