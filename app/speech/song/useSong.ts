import { hasSongControl } from '~/core/native/speech/song';
import { startLazily } from '~/lib/async/lazyPart';
import { fedStore } from '~/lib/async/whileUsed';
import { useStore } from '~/lib/store';
import { currentSong } from './state/playingSong';

const loadWatch = async () => (await import('./state/songWatch')).startSongWatch;

/** The phone is asked for its song only while some screen listens. A browser never loads the code for it. */
const watchedSong = fedStore(currentSong, () => (hasSongControl() ? startLazily(loadWatch) : () => {}));

/** The song that the phone plays beside the replies; null without one, and always in a browser. */
export const useSong = () => useStore(watchedSong);
