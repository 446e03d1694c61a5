import type { MusicState } from '~/core/api/media/music';
import { isYoutubeId } from '~/media/player/mediaNames';
import type { Votes } from '~/media/player/votes';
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
