import { type ComponentProps, Suspense } from 'react';
import { lazyCode } from '~/lib/async/lazyModule';
import { useSong } from './useSong';

const Docked = lazyCode(async () => ({ default: (await import('./bar/DockedSongBar')).DockedSongBar }));
const Song = lazyCode(async () => ({ default: (await import('./bar/SongBar')).SongBar }));
const Music = lazyCode(async () => ({ default: (await import('./musicKey/VoiceMusicBar')).VoiceMusicBar }));

/** The song bar with its tip. Its code loads with the first song. */
export function DockedSongBar() {
  return (
    useSong() && (
      <Suspense>
        <Docked />
      </Suspense>
    )
  );
}

/** The song bar alone, likewise. */
export function SongBar(props: ComponentProps<typeof Song>) {
  return (
    useSong() && (
      <Suspense>
        <Song {...props} />
      </Suspense>
    )
  );
}

/** The bar of the server's music player, loaded when it first shows. */
export function VoiceMusicBar(props: ComponentProps<typeof Music>) {
  return (
    <Suspense>
      <Music {...props} />
    </Suspense>
  );
}
