import { isLinkUri } from '~/media/player/mediaNames';
import { type Votes, voteKey } from '~/media/player/votes';
import type { AboutItem } from './aboutItem';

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
