import type { SessionRow } from '~/core/model/sessionRow';
import { inServerTime } from '~/core/net/routing/serverClock';
import { holdBy, timeWithDueReminder } from '~/core/sessions/holds/holdRules';
import { marksOf } from '~/core/sessions/holds/holds';
import { personIdOf, personKeyOf } from '~/core/sessions/rows/rowKinds';
import { groupBy, highestFirst } from '~/lib/data/lists';

/** A room's last activity, in seconds; a room on hold keeps the time its hold began. */
export function roomTime(room: SessionRow): number {
  const now = inServerTime(room.session);
  const marks = marksOf(room.session, room);
  return holdBy(marks, now)?.at ?? timeWithDueReminder(room.recap?.at ?? room.at ?? 0, marks, now);
}

export interface PersonRooms {
  id: string;
  name: string;
  /** All chats with the person, the newest first. */
  rooms: SessionRow[];
  /** Names the row. It stays the same when another chat becomes the newest. */
  key: string;
}

/** The newest chat of several, which stands at the top if any of them is pinned there. */
function rowForAll(newest: SessionRow, rooms: SessionRow[]): SessionRow {
  const top = Math.max(...rooms.map((room) => room.top ?? 0));
  return top === (newest.top ?? 0) ? newest : { ...newest, top };
}

const byPerson = (rows: SessionRow[]) => groupBy(rows.filter(personIdOf), personKeyOf);

/**
 * Collapses each person's chats into the newest one. `people` maps that session to all their chats among `all`, also to
 * those that a search has left out of the rows.
 */
export function groupByPerson(
  rows: SessionRow[],
  all = rows,
): { rows: SessionRow[]; people: ReadonlyMap<string, PersonRooms> } {
  const found = byPerson(rows);
  const rooms = all === rows ? found : byPerson(all);
  const people = new Map<string, PersonRooms>();
  const placed = new Set<string>();

  const kept = rows.flatMap((row) => {
    const person = personKeyOf(row);
    if (!person) return [row];
    if (placed.has(person)) return [];
    placed.add(person);
    const [newest = row] = highestFirst(found.get(person) ?? [], roomTime);
    const own = highestFirst(rooms.get(person) ?? [], roomTime);
    if (own.length < 2) return [newest];
    const [key = person] = own.map(({ session }) => session).sort();
    people.set(newest.session, { id: personIdOf(newest), name: newest.contact?.name ?? '', rooms: own, key });
    return [rowForAll(newest, own)];
  });
  return { rows: kept, people };
}
