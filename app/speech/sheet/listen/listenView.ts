import type { OrgListenState } from '~/core/api/organiser/orgListen';
import { noteHref } from '~/core/org/orgLinks';
import type { Translate } from '~/i18n/runtime';
import { addressPart } from '~/lib/text';

/** A chapter counts as begun this many seconds early, since a jump to it may land just before. */
const chapterTolerance = 0.05;

const stateTexts = {
  rendering: 'org.preparingAudio',
  copying: 'org.sendingToPhone',
  ended: 'listen.finished',
  paused: 'speech.paused',
} as const;

const hasText = (state: string): state is keyof typeof stateTexts => state in stateTexts;

/** What the player is doing, in words; empty while it simply plays. */
export const listenStateText = (t: Translate, state: string): string => (hasText(state) ? t(stateTexts[state]) : '');

/** The page of what is being read, and whether it is the open one. */
export function listenLink(
  { doc, path, at = 0 }: Pick<OrgListenState, 'doc' | 'path' | 'at'>,
  { pathname, search }: { pathname: string; search: string },
): { href: string; open: boolean } {
  const query = new URLSearchParams(search);
  if (doc) return { href: `/doc?path=${addressPart(doc)}`, open: pathname === '/doc' && query.get('path') === doc };
  if (!path) return { href: '', open: false };
  const open = pathname === '/organiser/note' && query.get('path') === path && Number(query.get('at')) === at;
  return { href: noteHref(path, at), open };
}

export const chapterAt = ({ chapters }: Pick<OrgListenState, 'chapters'>, pos: number | undefined) =>
  pos === undefined ? undefined : chapters.findLast(({ start }) => start <= pos + chapterTolerance);
