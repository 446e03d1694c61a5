import type { ComponentProps } from 'react';
import { lazyPart } from '~/lib/async/lazyPart';
import { useSong } from './useSong';

const DockedBar = lazyPart(async () => (await import('./bar/DockedSongBar')).DockedSongBar);
const Bar = lazyPart(async () => (await import('./bar/SongBar')).SongBar);

/** The song bar with its tip. Its code loads with the first song. */
export const LazyDockedSongBar = () => useSong() && <DockedBar />;

/** The song bar alone, likewise. */
export const LazySongBar = (props: ComponentProps<typeof Bar>) => useSong() && <Bar {...props} />;

/** The bar of the server's music player, loaded when it first shows. */
export const LazyVoiceMusicBar = lazyPart(async () => (await import('./musicKey/VoiceMusicBar')).VoiceMusicBar);
