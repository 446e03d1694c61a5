/*
 * Places the song bar in the controls stack and, when due, a tip above it that is anchored to the
 * bar's title button. The bar is always rendered, while the tip also needs a song.
 */
import { useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { useTip } from '~/shell/tips/useTip';
import { PlayerTip } from '~/speech/player/kit/PlayerTip';
import { songHint } from '~/speech/song/state/playingSong';
import { songTipKey, useSongTipDone } from '~/speech/song/state/songTip';
import { useSong } from '~/speech/song/useSong';
import { SongBar } from './SongBar';
import { useNowTab } from './useNowTab';

/** The song bar of the controls stack, under a tip for the first few songs. */
export function DockedSongBar() {
  const t = useTranslate();
  const song = useSong();
  const nowTab = useNowTab();
  const tipDone = useSongTipDone();
  // The tip is meant for a song not yet kept, while the now tab is closed and the tip is not
  // already done.
  const [tipShown, closeTip, endTip] = useTip(songTipKey, 3, song !== null && !song.kept && !nowTab.isOpen && !tipDone);
  const tip = useRef<HTMLDivElement>(null);
  const title = useRef<HTMLButtonElement>(null);
  // Passed as a function so the button is looked up when needed; the ref is still null during the
  // first render.
  useTailAnchor(tip, () => title.current, tipShown);
  return (
    <>
      {song && tipShown && (
        <PlayerTip ref={tip} className="song-tip" testId="song-tip" onClose={closeTip} onNever={endTip}>
          {t(songHint(song))}
        </PlayerTip>
      )}
      <SongBar titleRef={title} />
    </>
  );
}
