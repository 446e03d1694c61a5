import { useEffect } from 'react';
import { isNative } from '~/core/device/bridge';
import { usePairings } from '~/core/servers/pairingHooks';
import { startLazily } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { speakHere } from './browserVoice';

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

/** Lets a paired browser be the speech output of all servers in use, whichever is the current one. Draws nothing. */
export function WebSpeechOutput(): null {
  const inUse = usePairings().filter((pairing) => pairing.inUse);
  const keys = inUse
    .map(({ key }) => key)
    .sort()
    .join(' ');
  useEffect(() => (keys && !isNative() ? startWebSpeakHere() : undefined), [keys]);
  return null;
}
