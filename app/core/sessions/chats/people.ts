import { holdOf, timeWithDueReminder } from '~/core/sessions/holds/holds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { groupBy, highestFirst } from '~/lib/data/lists';

/** When a chat with people last moved, in seconds; one on hold stays where the hold began. */
export function roomTime({ session, quiet, recap, at, remind }: SessionRow): number {
  return holdOf(session, quiet)?.at ?? timeWithDueReminder(session, recap?.at ?? at ?? 0, remind);
}

interface PersonRooms {
  id: string;
  name: string;
  /** All chats with the person, the newest first. */
  rooms: SessionRow[];
}

/** Folds the chats with one person into the newest of them. `people` knows the others by that one's session. */
export function groupByPerson(rows: SessionRow[]): { rows: SessionRow[]; people: ReadonlyMap<string, PersonRooms> } {
  const withContact = rows.filter(({ contact }) => contact?.id);
  const rooms = groupBy(withContact, ({ contact }) => contact?.id ?? '');
  const people = new Map<string, PersonRooms>();
  const placed = new Set<string>();

  const kept = rows.flatMap((row) => {
    const id = row.contact?.id;
    if (!id) return [row];
    if (placed.has(id)) return [];
    placed.add(id);
    const own = highestFirst(rooms.get(id) ?? [], roomTime);
    const newest = own[0] ?? row;
    if (own.length > 1) people.set(newest.session, { id, name: newest.contact?.name ?? '', rooms: own });
    return [newest];
  });
  return { rows: kept, people };
}
