import { useEffect, useState } from 'react';
import { fetchVoiceSample, type Voice } from '~/core/api/speech/voices';
import { displayUrl } from '~/core/files/safeBytes';
import { sampleVoice, stopVoiceSample } from '~/core/native/speech/speech';
import { cachedByKey } from '~/lib/async/cached';
import { newAudio } from '~/lib/dom/newAudio';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { SamplePlayer } from './SamplePlayer';

/** The samples of each server. They are kept for the life of the page: a server can need a minute to make one. */
const samplesOf = cachedByKey(async (server) =>
  cachedByKey(async (path) => displayUrl(await fetchVoiceSample(path, server))),
);

const playSound = (audio: HTMLAudioElement, url: string, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    audio.src = url;
    audio.addEventListener('ended', () => resolve(), { signal });
    audio.addEventListener('error', () => reject(new Error(audio.error?.message)), { signal });
    signal.addEventListener('abort', () => {
      audio.pause();
      resolve();
    });
    audio.play().catch(reject);
  });

function newPlayer(server: string) {
  const audio = newAudio();
  return new SamplePlayer({
    clock: systemClock,
    voiceSampleUrl: async (path) => (await samplesOf.get(server)).get(path),
    playSound: (url, signal) => playSound(audio, url, signal),
    playPhoneSample: sampleVoice,
    stopPhoneSample: stopVoiceSample,
  });
}

/** Plays the samples of a server's voices, and stops when the screen is left. */
export function useVoiceSamples(server: string) {
  const [player] = useState(() => newPlayer(server));
  useEffect(() => () => player.stop(), [player]);
  return { ...useStore(player.state), toggle: (voice: Voice) => player.toggle(voice) };
}

export type VoiceSamples = ReturnType<typeof useVoiceSamples>;
