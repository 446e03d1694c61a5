import type { MusicState } from '~/core/api/media/music';
import { useMediaPage, usePracticeCatalog } from '~/media/page/mediaContext';
import { isLiked, usePlayer } from '~/media/player/MusicPlayer';
import { isYoutubeId, youtubeIdOf } from '~/media/player/mediaNames';
import { isRadioAvailable } from '~/media/player/playback';
import type { Votes } from '~/media/player/votes';
import { practiceItemForLink } from '~/media/practice/practiceItems';
import type { AboutItem } from '~/media/sheets/about/aboutItem';

/** Only the votes that the server keeps for what plays, since the sheet offers a key for each one present. */
function offeredVotes({ now, verdict, bed, rotation }: MusicState, liked: boolean): Votes {
  if (verdict === undefined) return {};
  if (!isYoutubeId(now?.media_id)) return { liked };
  return { liked, disliked: verdict === 'dislike', bed_suggested: bed?.suggested === true, rotation };
}

/** The About sheet's item for what plays. */
export function playingAbout(data: MusicState, liked: boolean): AboutItem {
  const { now, mix_song, whole } = data;
  const inMix = mix_song &&
    whole && {
      start: mix_song.start,
      whole: { liked: whole.verdict === 'like', disliked: whole.verdict === 'dislike', rotation: whole.rotation ?? 0 },
    };
  return {
    kind: 'music',
    playing: true,
    title: now?.title || now?.uri || '',
    uri: now?.uri,
    art: data.art,
    chapter: now?.chapter,
    ...offeredVotes(data, liked),
    ...inMix,
  };
}

/** Returns the function that opens the About sheet of what plays. A practice opens in its own tab. */
export function useOpenNowPlayingAbout(): () => void {
  const player = usePlayer();
  const page = useMediaPage();
  const { list } = usePracticeCatalog();
  return () => {
    const state = player.state.get();
    const { data } = state;
    if (!data) return;
    const uri = data.now?.uri ?? '';
    const practice = list && practiceItemForLink(list, uri);
    if (practice) return page.openPracticeAbout(practice.id);
    const startsRadio = isRadioAvailable(data) && !data.radio?.on && youtubeIdOf(uri) !== undefined;
    const onRadio = startsRadio ? () => void player.act('radio', { uri }) : undefined;
    page.openAbout({ ...playingAbout(data, isLiked(state)), onRadio });
  };
}
