import { Children, Fragment, isValidElement, type ReactNode } from 'react';
import { formatPlayTime } from '~/i18n/formatClock';

/** A position this many seconds before a chapter already counts as inside it. */
const chapterAheadTolerance = 0.5;
/** Up to this many seconds into a chapter, "previous" goes to the one before. */
const chapterRestartWindow = 3;

export interface Chapter {
  /** In seconds. */
  start: number;
  title: string;
}

/** A chapter with its length in seconds. */
export interface ChapterSpan extends Chapter {
  length: number;
}

export const formatSheetTime = (seconds: number) => formatPlayTime(seconds * 1_000);

/** The chapters in order; none when there are too few to step through, or the whole length is unknown. */
export function chapterSpans(chapters: Chapter[] | undefined, dur: number | null | undefined): ChapterSpan[] {
  if (!chapters || chapters.length < 2 || !dur) return [];
  const sorted = chapters.toSorted((one, other) => one.start - other.start);
  return sorted.map((chapter, index) => ({
    ...chapter,
    length: Math.max(0, (sorted[index + 1]?.start ?? dur) - chapter.start),
  }));
}

export const currentChapter = (chapters: Chapter[], pos: number): number =>
  Math.max(
    0,
    chapters.findLastIndex(({ start }) => start <= pos + chapterAheadTolerance),
  );

export function previousChapter(chapters: Chapter[], pos: number): number {
  const current = currentChapter(chapters, pos);
  const played = pos - (chapters[current]?.start ?? 0);
  return current > 0 && played <= chapterRestartWindow ? current - 1 : current;
}

/** The whole position for one on the chapter's strip. It stops a second short of the next chapter. */
export const wholePosition = ({ start, length }: ChapterSpan, within: number): number =>
  start + Math.max(0, Math.min(within, length - 1));

function flatten(nodes: ReactNode): ReactNode[] {
  const opened = Children.map(nodes, (node) =>
    isValidElement<{ children?: ReactNode }>(node) && node.type === Fragment ? flatten(node.props.children) : node,
  );
  return opened ?? [];
}

const isJumpKey = (node: ReactNode) =>
  isValidElement<{ className?: string }>(node) && node.props.className?.split(' ').includes('jump') === true;

/** Puts the chapter keys around the keys with the class "jump", or around all keys when none has it. */
export function withChapterKeys(transport: ReactNode, previous: ReactNode, next: ReactNode): ReactNode[] {
  const keys = flatten(transport);
  const first = Math.max(0, keys.findIndex(isJumpKey));
  const end = keys.findLastIndex(isJumpKey) + 1 || keys.length;
  return [...keys.slice(0, first), previous, ...keys.slice(first, end), next, ...keys.slice(end)];
}
