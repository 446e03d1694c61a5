import type { LateNews } from '~/core/notices/lateNews';
import type { Notice } from '~/core/notices/noticeList';

/** One of the things that float over the page. */
interface StackLine {
  notice?: Notice;
  news?: LateNews;
  song?: string;
}

/** What the user deals with now stays first. Then comes what waits for them, what failed, and what is only news. */
function rankOf({ notice, news }: StackLine): number {
  if (notice?.held) return 0;
  if (notice?.urgent) return 1;
  if (news?.failed) return 2;
  if (news) return 3;
  return notice ? 4 : 5;
}

/** All that wants to float over the page, in the order in which it gets the room. */
export function linesByRank(notices: Notice[], late: LateNews[], song?: string): StackLine[] {
  const lines: StackLine[] = [...notices.map((notice) => ({ notice })), ...late.map((news) => ({ news }))];
  if (song !== undefined) lines.push({ song });
  return lines.sort((one, other) => rankOf(one) - rankOf(other));
}

/** So much of a page's height goes with each line. With less than `least`, a line would leave nothing to read. In rem. */
const [perLine, least, mostLines] = [13, 11, 3];
/** The height of one line, in rem. */
const lineHeight = 5;

/** How many lines may float over a page with so much free height between its bars, in rem. Unfolded, they may fill it. */
export function linesThatFit(free = perLine, unfolded = false): number {
  if (free < least) return 0;
  return unfolded ? Math.floor(free / lineHeight) : Math.min(mostLines, Math.max(1, Math.floor(free / perLine)));
}
