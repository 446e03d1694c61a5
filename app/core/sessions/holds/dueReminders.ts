import * as v from 'valibot';
import { sessionTitle } from '~/core/sessions/knownSessions';
import { storedStore } from '~/lib/store';
import { isReminderDue, markedSessions, reminderOf, subscribeQuietMarks } from './holds';

const mostSaved = 100;

/** Reminders that were already announced. Storage keeps only the latest; memory keeps all of this page's. */
const saved = storedStore('mivora.chat.remindedTold', v.array(v.string()), []);
const announced = new Set<string>();
const isAnnounced = (key: string) => announced.has(key) || saved.get().includes(key);
const keyOf = (session: string) => `${session}@${Math.round((reminderOf(session)?.at ?? 0) * 1_000)}`;

/** Calls the listener for each reminder that is or becomes due, once per device. Returns an unsubscribe function. */
export function onReminderDue(listener: (session: string, title: string) => void): () => void {
  function announceDue(): void {
    const due = markedSessions().filter((session) => isReminderDue(session) && !isAnnounced(keyOf(session)));
    if (!due.length) return;
    const keys = due.map(keyOf);
    for (const key of keys) announced.add(key);
    saved.set((before) => [...before, ...keys].slice(-mostSaved));
    for (const session of due) listener(session, sessionTitle(session));
  }
  announceDue();
  return subscribeQuietMarks(announceDue);
}
