import { afterVisible } from '~/lib/dom/visibility';
import { createStore, derivedStore, useStore } from '~/lib/store';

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

const maxNotices = 2;
const shownMs = 12_000;
const longShownMs = 30_000;

/** The notices, the newest first. Those that ask something wait here until there is room for them. */
export const noticeList = createStore<Notice[]>([]);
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

export function removeNotices(goes: (notice: Notice) => boolean): void {
  const gone = noticeList.get().filter(goes);
  for (const { id } of gone) stopTimer(id);
  if (!gone.length) return;
  noticeList.set((all) => all.filter((notice) => !gone.includes(notice)));
  startTimers();
}

export const dismissNotice = (id: number) => removeNotices((notice) => notice.id === id);

/** The notices that there is room for: those that are held, and of the others the newest, urgent ones first. */
function withRoom(notices: Notice[]): Notice[] {
  const others = notices.filter(({ held }) => !held);
  const first = [...others.filter(({ urgent }) => urgent), ...others.filter(({ urgent }) => !urgent)];
  const kept = first.slice(0, maxNotices);
  return notices.filter((notice) => notice.held || kept.includes(notice));
}

const shownNotices = derivedStore([noticeList], () => withRoom(noticeList.get()));

/** The notices on the screen. */
export const useNotices = () => useStore(shownNotices);

/** A notice's time begins once there is room for it. */
function startTimers(): void {
  for (const { id, urgent, kind, held } of shownNotices.get()) {
    if (held || timers.has(id)) continue;
    const ms = urgent || kind === 'news' ? longShownMs : shownMs;
    timers.set(
      id,
      afterVisible(ms, () => dismissNotice(id)),
    );
  }
}

/**
 * Adds a notice, replacing any earlier one for its thread. It comes first, but below those that are held: a key that the
 * user is about to press doesn't move.
 */
export function showNotice(notice: Notice): void {
  const others = noticeList.get().filter(({ session }) => session !== notice.session);
  const at = others.findLastIndex(({ held }) => held) + 1;
  const all = others.toSpliced(at, 0, notice);
  const shown = withRoom(all);
  const next = all.filter((one) => one.urgent || shown.includes(one));
  for (const earlier of noticeList.get()) if (!next.includes(earlier)) stopTimer(earlier.id);
  noticeList.set(next);
  startTimers();
}
