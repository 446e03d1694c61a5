import * as v from 'valibot';
import { storedStore, textCodec, useStore } from '~/lib/store';

export const songTipKey = 'mivora.songTip';

const songTip = storedStore(songTipKey, v.string(), '', textCodec);

/** Ends the tip for good: whoever has steered a song no longer needs it. */
export const markSongTipDone = () => songTip.set('done');
export const useSongTipDone = () => useStore(songTip) === 'done';
