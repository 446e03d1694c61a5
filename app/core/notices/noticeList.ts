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
}

const maxNotices = 2;
const shownMs = 12_000;
const longShownMs = 30_000;

/** The notices on the screen, the newest first. */
export const noticeList = createStore<Notice[]>([]);
const timers = new Map<number, ReturnType<typeof setTimeout>>();

export const useNotices = () => useStore(noticeList);

/** Keeps a notice until it is dismissed. */
export function holdNotice(id: number): void {
  clearTimeout(timers.get(id));
  timers.delete(id);
}

export function removeNotices(goes: (notice: Notice) => boolean): void {
  const gone = noticeList.get().filter(goes);
  for (const { id } of gone) holdNotice(id);
  if (gone.length) noticeList.set((all) => all.filter((notice) => !gone.includes(notice)));
}

export const dismissNotice = (id: number) => removeNotices((notice) => notice.id === id);

/** Adds a notice at the top, replacing any earlier one for its thread. */
export function showNotice(notice: Notice): void {
  const others = noticeList.get().filter(({ session }) => session !== notice.session);
  const shown = [notice, ...others].slice(0, maxNotices);
  for (const earlier of noticeList.get()) if (!shown.includes(earlier)) holdNotice(earlier.id);
  const ms = notice.urgent || notice.kind === 'news' ? longShownMs : shownMs;
  const timer = setTimeout(() => dismissNotice(notice.id), ms);
  timers.set(notice.id, timer);
  noticeList.set(shown);
}
