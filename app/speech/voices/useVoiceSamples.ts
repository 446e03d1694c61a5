import { useEffect, useState } from 'react';
import { fetchVoiceSample, type Voice } from '~/core/api/speech/voices';
import { displayUrl } from '~/core/files/safeBytes';
import { sampleVoice, stopVoiceSample } from '~/core/native/speech/speech';
import { cachedByKey } from '~/lib/async/cached';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { SamplePlayer } from './SamplePlayer';

/** Kept for the life of the page: a server can need a minute to make a sample. */
const sampleUrls = cachedByKey(async (path) => displayUrl(await fetchVoiceSample(path)));

const playSound = (url: string, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const audio = new Audio(url);
    audio.addEventListener('ended', () => resolve());
    audio.addEventListener('error', () => reject(new Error(audio.error?.message)));
    signal.addEventListener('abort', () => {
      audio.pause();
      resolve();
    });
    audio.play().catch(reject);
  });

const newPlayer = () =>
  new SamplePlayer({
    clock: systemClock,
    voiceSampleUrl: sampleUrls.get,
    playSound,
    playPhoneSample: sampleVoice,
    stopPhoneSample: stopVoiceSample,
  });

/** Plays the samples of voices, and stops when the screen is left. */
export function useVoiceSamples() {
  const [player] = useState(newPlayer);
  useEffect(() => () => player.stop(), [player]);
  return { ...useStore(player.state), toggle: (voice: Voice) => player.toggle(voice) };
}

export type VoiceSamples = ReturnType<typeof useVoiceSamples>;
