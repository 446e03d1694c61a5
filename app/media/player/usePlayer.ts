import { createContext, use } from 'react';
import type { MediaDownload, MusicState } from '~/core/api/media/music';
import { useTicker } from '~/lib/clock';
import { useStore } from '~/lib/store';
import type { MusicPlayer, PlayerState } from './MusicPlayer';
import { isPaused, positionAt, positioned } from './playback';

const tickMs = 500;
const noDownloads: MediaDownload[] = [];

export const PlayerContext = createContext<MusicPlayer | null>(null);

/** The media page's player. It keeps its identity; read its state with the hooks below. */
export function usePlayer(): MusicPlayer {
  const player = use(PlayerContext);
  if (!player) throw new Error('usePlayer needs the media page around it');
  return player;
}

export const usePlayerState = <T>(pick: (state: PlayerState) => T): T => useStore(usePlayer().state, pick);

/** One piece of the server's state; undefined before the first answer. */
export const useMusic = <T>(pick: (data: MusicState) => T): T | undefined =>
  usePlayerState(({ data }) => data && pick(data));

/** Whether an action waits for its answer. Every key that sends one is disabled meanwhile. */
export const usePlayerBusy = () => useStore(usePlayer().pending, Boolean);

export const useMediaDownloads = () => useMusic(({ downloads }) => downloads) ?? noDownloads;
export const useMediaRefresh = () => usePlayer().refresh;

/** The wall clock in ms, renewed twice a second while active. */
export const useTickClock = (active: boolean) => useTicker(active, tickMs);

/** The shown position in ms. The caller re-renders twice a second while something plays, so keep it small. */
export function usePosition(): number | undefined {
  const state = useStore(usePlayer().state);
  const time = useTickClock(positioned(state.data) !== undefined && !isPaused(state));
  return state.drag ?? positionAt(state, time);
}
