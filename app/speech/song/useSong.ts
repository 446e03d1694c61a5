import { hasSongControl } from '~/core/native/speech/song';
import { startLazily } from '~/lib/async/startLazily';
import { type ReadableStore, useStore } from '~/lib/store';
import { currentSong, type PlayingSong } from './state/playingSong';

const loadWatch = async () => (await import('./state/songWatch')).startSongWatch;

let subscribers = 0;
let stopWatch: (() => void) | undefined;

/** The phone is asked for its song only while some screen listens. A browser never loads the code for it. */
const watchedSong: ReadableStore<PlayingSong | null> = {
  get: currentSong.get,
  subscribe(listener) {
    const unsubscribe = currentSong.subscribe(listener);
    subscribers += 1;
    if (subscribers === 1 && hasSongControl()) stopWatch = startLazily(loadWatch);
    return () => {
      unsubscribe();
      subscribers -= 1;
      if (subscribers === 0) stopWatch?.();
    };
  },
};

/** The song that the phone plays beside the replies; null without one, and always in a browser. */
export const useSong = () => useStore(watchedSong);
