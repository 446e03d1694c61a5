import type { LateNews } from '~/core/notices/newsList';
import type { Notice } from '~/core/sessions/seen/noticeList';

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
