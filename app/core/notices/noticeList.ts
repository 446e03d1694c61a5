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
  /** It asks something that nobody has answered, and its time is over on the page that is open. */
  rests?: boolean;
}

const keptNotices = 2;
const shownMs = 12_000;
const longShownMs = 30_000;

/** The notices, the newest first. They wait here until there is room for them. */
export const noticeList = createStore<Notice[]>([]);
export const useNotices = () => useStore(noticeList);

/** Nobody sees a notice while the page is hidden, so its time counts only while it is visible. */
const timers = new Map<number, () => void>();

function stopTimer(id: number): void {
  timers.get(id)?.();
  timers.delete(id);
}

function patchNotice(id: number, change: Partial<Notice>): void {
  stopTimer(id);
  noticeList.set((all) => all.map((notice) => (notice.id === id ? { ...notice, ...change } : notice)));
}

/** Keeps a notice until it is dismissed. */
export const holdNotice = (id: number) => patchNotice(id, { held: true });

/** Shows the questions again that nobody has answered. Call it when the user comes to another page, or back to the app. */
export function wakeNotices(): void {
  if (!noticeList.get().some(({ rests }) => rests)) return;
  noticeList.set((all) => all.map((notice) => (notice.rests ? { ...notice, rests: undefined } : notice)));
}

export function removeNotices(goes: (notice: Notice) => boolean): void {
  const gone = noticeList.get().filter(goes);
  for (const { id } of gone) stopTimer(id);
  if (!gone.length) return;
  noticeList.set((all) => all.filter((notice) => !gone.includes(notice)));
}

export const dismissNotice = (id: number) => removeNotices((notice) => notice.id === id);

/** Lets the time of these notices run, which can be seen now. All others wait for room, and keep the whole of theirs. */
export function runNoticeTimes(shown: Notice[]): void {
  for (const id of timers.keys()) if (!shown.some((notice) => notice.id === id)) stopTimer(id);
  for (const { id, urgent, kind, held } of shown) {
    if (held || timers.has(id)) continue;
    const ms = urgent || kind === 'news' ? longShownMs : shownMs;
    const asks = urgent && kind !== 'waiting';
    timers.set(
      id,
      afterVisible(ms, () => (asks ? patchNotice(id, { rests: true }) : dismissNotice(id))),
    );
  }
}

/** Those that are held or ask something, and the newest of the others if there are few. */
function worthKeeping(notices: Notice[]): Notice[] {
  let free = keptNotices - notices.filter(({ held, urgent }) => urgent && !held).length;
  return notices.filter(({ held, urgent }) => {
    if (held || urgent) return true;
    free -= 1;
    return free >= 0;
  });
}

/**
 * Adds a notice, replacing any earlier one for its thread. It comes first, but below those that are held: a key that the
 * user is about to press doesn't move.
 */
export function showNotice(notice: Notice): void {
  const others = noticeList.get().filter(({ session }) => session !== notice.session);
  const at = others.findLastIndex(({ held }) => held) + 1;
  const next = worthKeeping(others.toSpliced(at, 0, notice));
  for (const earlier of noticeList.get()) if (!next.includes(earlier)) stopTimer(earlier.id);
  noticeList.set(next);
}
