import type { TimelineItem } from '~/conversation/timeline/timeline';

const recentS = 900;

/** The id of the newest reply if the user has just heard it with backing music, which earns a tip. */
export function bedTipReply(items: TimelineItem[], nowS: number): string | undefined {
  const item = items.findLast(({ kind }) => kind !== 'approval');
  if (item?.kind !== 'message' || item.message.role !== 'assistant' || item.live) return undefined;
  const { song, live, unheard, at = 0 } = item.message.spoken ?? {};
  return song && !live && !unheard && nowS - at < recentS ? item.message.id : undefined;
}
