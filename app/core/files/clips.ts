import { fetchUpload } from '~/core/api/files/uploads';
import { createStore, useStore } from '~/lib/store';

export const isAudioClipPath = (path: string) => /\.(mp3|wav|ogg|opus|m4a|aac|flac)$/i.test(path);

/** The path of the one clip that plays, from the tap on: its bytes may still be on their way. */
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
  const bytes = await fetchUpload(path, stopped, server);
  if (stopped.aborted) return;
  const url = URL.createObjectURL(bytes);
  const audio = new Audio(url);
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
 * Plays an uploaded sound, or stops it when it is the one that plays. Another one falls silent. It comes from the server
 * that it was sent to, the current one when none is named.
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
