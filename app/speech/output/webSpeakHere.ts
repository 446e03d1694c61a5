import { useEffect } from 'react';
import { isNative } from '~/core/native/bridge';
import { useCurrentPairingKey } from '~/core/pairing/pairingHooks';
import { startLazily } from '~/lib/async/lazyPart';
import { storedFlag, useStore } from '~/lib/store';

/** Whether replies are played in this browser instead of on the phone. */
const speakHere = storedFlag('mivora.webSpeakHere');

export const setWebSpeakHere = (on: boolean) => speakHere.set(on);
export const useWebSpeakHere = () => useStore(speakHere);

const loadSpeaker = async () => (await import('./browserSpeaker')).startBrowserSpeaker;

/** Runs the page's player whenever the choice is on. Returns a function that ends this. */
function startWebSpeakHere(): () => void {
  let stopSpeaker: (() => void) | undefined;
  const followChoice = () => {
    stopSpeaker?.();
    stopSpeaker = speakHere.get() ? startLazily(loadSpeaker) : undefined;
  };
  followChoice();
  const unsubscribe = speakHere.subscribe(followChoice);
  return () => {
    unsubscribe();
    stopSpeaker?.();
  };
}

/** Lets a paired browser be the speech output, and starts afresh when the pairing changes. Draws nothing. */
export function WebSpeechOutput(): null {
  const pairing = useCurrentPairingKey();
  useEffect(() => (pairing && !isNative() ? startWebSpeakHere() : undefined), [pairing]);
  return null;
}
