import { onSpeechSounding, speechStatus } from '~/core/native/speech/speech';
import { browserReads } from './browserVoice';

/** Whether this device, and not another one, is what reads aloud now. */
export async function readsHere(): Promise<boolean> {
  if (browserReads.get()) return true;
  const phone = await speechStatus();
  return Boolean(phone?.enabled && phone.running && phone.playing);
}

/** Calls the listener when this device begins to read aloud. Returns an unsubscribe function. */
export function onReadingHere(listener: () => void): () => void {
  const stops = [onSpeechSounding(listener), browserReads.subscribe(() => browserReads.get() && listener())];
  return () => {
    for (const stop of stops) stop();
  };
}
