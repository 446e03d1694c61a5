import type { Id } from '~/lib/data/fields';
import { isLinkUri } from '~/media/player/mediaNames';
import { type Votes, voteKey } from '~/media/player/votes';

/** What the About sheet shows, and the actions that its opener offers. A library row fits as it is. */
export interface AboutItem extends Votes {
  kind: 'music' | 'book' | 'podcast' | 'practice';
  title: string;
  uri?: string;
  /** One that begins "podcast-link:" marks an item that was added from a podcast link. */
  id?: Id;
  link?: string;
  art?: string;

  artist?: string;
  album?: string;
  song?: string;
  genre?: string;
  /** The track inside a mix that plays now. */
  chapter?: string;
  /** The ids of the moods that the song is picked under as backing music. */
  moods?: string[];
  channel?: { name: string };
  /** The author of a book, or the show of an episode. */
  author?: string;
  series?: string;
  narrator?: string;
  teacher?: string;
  style?: string;
  benefit?: string;
  length?: string;

  /** The title of the mix that this song was taken out of, and its start there in seconds. */
  chapterOf?: string;
  start?: number;
  /** The votes on the whole mix, while one of its songs plays. */
  whole?: Votes;
  playing?: boolean;
  /** False when it plays from its link, true when the server holds a copy. */
  downloaded?: boolean;
  /** The thread that it was played from, and that thread's title. */
  session?: string;
  thread?: string;

  /** The sheet closes before it calls one of these four. */
  onPlay?: () => void;
  onWatch?: () => void;
  onRadio?: () => void;
  onRemove?: () => void;
  onDownload?: () => Promise<{ fetching: boolean; downloaded: boolean }>;
}

/** What the sheet's votes are given on. */
export interface VoteTarget {
  uri: string;
  title: string;
  /** Set while the votes are on a song inside a mix. */
  start?: number;
  key: string;
  /** The votes that the item came with. */
  votes: Votes;
}

/** None for anything but music from a link, and for a mix's song whose place in the mix is unknown. */
export function voteTargetOf(item: AboutItem, wholeMix: boolean): VoteTarget | undefined {
  const { uri = '', title, liked, disliked, bed_suggested, rotation } = item;
  const isMixRow = item.chapterOf !== undefined;
  const songStart = isMixRow || item.playing ? item.start : undefined;
  if (item.kind !== 'music' || !isLinkUri(uri) || (isMixRow && songStart === undefined)) return undefined;
  const start = wholeMix ? undefined : songStart;
  const votes = { liked, disliked, bed_suggested, rotation, ...(wholeMix && item.whole) };
  return { uri, title, start, key: voteKey(uri, start), votes };
}
