import { highestFirst } from '~/lib/data/lists';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';

/** What a notice is about: a reply, a queued reply, a reminder, release notes, or a person's message. */
export type NoticeKind = 'new' | 'waiting' | 'back' | 'news' | 'person';

export interface Notice {
  id: number;
  session: string;
  title: string;
  kind: NoticeKind;
  urgent: boolean;
  /** When it was raised, in ms. */
  at: number;
  /** The sender, for a person's message. */
  from?: string;
  /** The user has begun to deal with it, so it stays until they are done. */
  held?: boolean;
}

const mostNotices = 2;
const shownMs = 12_000;
const longShownMs = 30_000;

/** The notices, the newest first. */
export const noticeList = createStore<Notice[]>([]);
export const useNotices = () => useStore(noticeList);

/** Nobody sees a notice while the page is hidden, so its time counts only while it is visible. */
const timers = new Map<number, () => void>();

function stopTimer(id: number): void {
  timers.get(id)?.();
  timers.delete(id);
}

/** Keeps a notice until it is dismissed. */
export function holdNotice(id: number): void {
  stopTimer(id);
  noticeList.set((all) => all.map((notice) => (notice.id === id ? { ...notice, held: true } : notice)));
}

function keepNotices(isKept: (notice: Notice) => boolean): void {
  const gone = noticeList.get().filter((notice) => !isKept(notice));
  for (const { id } of gone) stopTimer(id);
  if (gone.length) noticeList.set((all) => all.filter((notice) => !gone.includes(notice)));
}

export const removeNotices = (goes: (notice: Notice) => boolean) => keepNotices((notice) => !goes(notice));

export const dismissNotice = (id: number) => removeNotices((notice) => notice.id === id);

/**
 * Adds a notice, replacing any earlier one for its thread. It comes first, but below those that are held: a key that the
 * user is about to press doesn't move. Of too many, the oldest goes: a reply before a reminder, and a reminder before a question.
 */
export function showNotice(notice: Notice): void {
  const { id, session, urgent, kind } = notice;
  removeNotices((other) => other.session === session);
  const others = noticeList.get();
  noticeList.set(others.toSpliced(others.findLastIndex(({ held }) => held) + 1, 0, notice));
  const worth = (one: Notice) => (one.held && 3) || (one.urgent && 2) || Number(one.kind === 'back');
  const kept = highestFirst(noticeList.get(), worth).slice(0, mostNotices);
  keepNotices((one) => kept.includes(one));
  const ms = urgent || kind === 'news' ? longShownMs : shownMs;
  timers.set(
    id,
    afterVisible(ms, () => dismissNotice(id)),
  );
}
