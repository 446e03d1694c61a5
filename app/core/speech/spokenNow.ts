import type { SpeechNow } from '~/core/api/speech';
import { createStore, useStore } from '~/lib/store';

/** What the current server reads aloud, as the player last heard it; nothing while no player follows it. */
export const spokenNow = createStore<SpeechNow | null>(null);

const sounds = (now: SpeechNow | null) => now?.live === true && !now.paused;

/** Whether a reply is being read at this moment. */
export const isSpeaking = () => sounds(spokenNow.get());
export const useIsSpeaking = () => useStore(spokenNow, sounds);

const sessionOf = (now: SpeechNow | null) => (now?.live ? now.session : '');

/** The thread whose reply is being read, or is paused in the middle; empty without one. */
export const spokenSession = () => sessionOf(spokenNow.get());
