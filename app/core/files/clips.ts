import { fetchUpload } from '~/core/api/files/uploads';
import { newAudio } from '~/lib/dom/newAudio';
import { createStore, useStore } from '~/lib/store';

/** A WebM file counts only when it is one of the composer's voice clips; any other is taken for a video. */
export const isAudioClipPath = (path: string) =>
  /\.(mp3|wav|ogg|opus|m4a|aac|flac)$|voice-clip-\d{8}-\d{6}\.webm$/i.test(path);

/** The path of the active clip, set on tap while it may still be loading. */
const playing = createStore<string | null>(null);

/** Silences the clip that plays, and drops one that is still loading. */
let silence = () => {};

export const playingClip = playing.get;
export const usePlayingClip = () => useStore(playing);

export function stopClip(): void {
  silence();
  silence = () => {};
  playing.set(null);
}

async function play(path: string, stopped: AbortSignal, server?: string | null): Promise<void> {
  const audio = newAudio();
  const bytes = await fetchUpload(path, stopped, server);
  if (stopped.aborted) return;
  const url = URL.createObjectURL(bytes);
  audio.src = url;
  const ended = () => stopClip();
  audio.addEventListener('ended', ended, { signal: stopped });
  audio.addEventListener('error', ended, { signal: stopped });
  stopped.addEventListener('abort', () => {
    audio.pause();
    audio.removeAttribute('src');
    URL.revokeObjectURL(url);
  });
  await audio.play();
}

/**
 * Plays an uploaded clip, or stops it if it is playing. Any other clip stops. It is fetched from the given server, or
 * the current one.
 */
export function toggleClip(path: string, server?: string | null): void {
  const stopOnly = playing.get() === path;
  stopClip();
  if (stopOnly) return;
  const stop = new AbortController();
  silence = () => stop.abort();
  playing.set(path);
  play(path, stop.signal, server).catch(() => {
    if (!stop.signal.aborted) stopClip();
  });
}
