/*
 * Ties the player, the practice catalog and the media page together, so that one call opens the
 * sheet that fits what plays.
 */
import { useMediaPage, usePracticeCatalog } from '~/media/page/mediaContext';
import { isLiked } from '~/media/player/MusicPlayer';
import { youtubeIdOf } from '~/media/player/mediaNames';
import { isRadioAvailable } from '~/media/player/playback';
import { usePlayer } from '~/media/player/usePlayer';
import { practiceItemForLink } from '~/media/practice/practiceItems';
import { playingAbout } from './playingAbout';

/** Returns the function that opens the About sheet of what plays. A practice opens in its own tab. */
export function useOpenNowPlayingAbout(): () => void {
  const player = usePlayer();
  const page = useMediaPage();
  const { list } = usePracticeCatalog();
  return () => {
    // Read at the moment of the call, not during render, so the sheet describes what plays then.
    const state = player.state.get();
    const { data } = state;
    if (!data) return;
    const uri = data.now?.uri ?? '';
    const practice = list && practiceItemForLink(list, uri);
    if (practice) return page.openPracticeAbout(practice.id);
    // Radio is offered only for a YouTube uri, while it is available and not already on; otherwise
    // `onRadio` is undefined.
    const startsRadio = isRadioAvailable(data) && !data.radio?.on && youtubeIdOf(uri) !== undefined;
    const onRadio = startsRadio ? () => void player.act('radio', { uri }) : undefined;
    page.openAbout({ ...playingAbout(data, isLiked(state)), onRadio });
  };
}
