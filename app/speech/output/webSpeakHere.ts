import { startLazily } from '~/lib/async/startLazily';
import { storedFlag, useStore } from '~/lib/store';

const speakHere = storedFlag('mivora.webSpeakHere');

/** Whether replies are played in this browser instead of on the phone. */
export const isWebSpeakHere = speakHere.get;
export const setWebSpeakHere = (on: boolean) => speakHere.set(on);
export const onWebSpeakHereChange = speakHere.subscribe;
export const useWebSpeakHere = () => useStore(speakHere);

const loadSpeaker = async () => (await import('./browserSpeaker')).startBrowserSpeaker;

/** Runs the page's player whenever the choice is on. Returns a function that ends this. */
export function startWebSpeakHere(): () => void {
  let stopSpeaker: (() => void) | undefined;
  const followChoice = () => {
    stopSpeaker?.();
    stopSpeaker = isWebSpeakHere() ? startLazily(loadSpeaker) : undefined;
  };
  followChoice();
  const unsubscribe = onWebSpeakHereChange(followChoice);
  return () => {
    unsubscribe();
    stopSpeaker?.();
  };
}
