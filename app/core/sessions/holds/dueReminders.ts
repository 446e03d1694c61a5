import * as v from 'valibot';
import { sessionTitle } from '~/core/sessions/knownSessions';
import { storedStore } from '~/lib/store';
import { isReminderDue, markedSessions, reminderOf, subscribeQuietMarks } from './holds';

const keptTold = 100;

/** The reminders that the user was told of. The device remembers only the last ones; the page, all of its own. */
const told = storedStore('mivora.chat.remindedTold', v.array(v.string()), []);
const toldHere = new Set<string>();
const isTold = (key: string) => toldHere.has(key) || told.get().includes(key);
const keyOf = (session: string) => `${session}@${Math.round((reminderOf(session)?.at ?? 0) * 1_000)}`;

let tellDue: ((session: string, title: string) => void) | undefined;

/** Tells of each reminder that has come due, once on this device. */
function tellDueReminders(): void {
  if (!tellDue) return;
  const due = markedSessions().filter((session) => isReminderDue(session) && !isTold(keyOf(session)));
  if (!due.length) return;
  const keys = due.map(keyOf);
  for (const key of keys) toldHere.add(key);
  told.set((before) => [...before, ...keys].slice(-keptTold));
  for (const session of due) tellDue(session, sessionTitle(session));
}

subscribeQuietMarks(tellDueReminders);

/** Sets who is told of reminders that come due. */
export function onReminderDue(tell: (session: string, title: string) => void): void {
  tellDue = tell;
  tellDueReminders();
}
