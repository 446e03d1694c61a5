import type { SpeechNow } from '~/core/api/speech/speech';
import { createStore } from '~/lib/store';

/** What the current server is reading aloud, as last seen by the player; null without a player. */
export const spokenNow = createStore<SpeechNow | null>(null);

/** Whether a reply is being read at this moment. */
export function isSpeaking(): boolean {
  const now = spokenNow.get();
  return now?.live === true && !now.paused;
}

/** The thread whose reply is being read, or is paused in the middle; empty without one. */
export function spokenSession(): string {
  const now = spokenNow.get();
  return now?.live ? now.session : '';
}
