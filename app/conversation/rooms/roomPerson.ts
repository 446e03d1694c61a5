import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { highestFirst } from '~/lib/data/lists';

export interface RoomPerson {
  id: string;
  name: string;
  /** All rooms linked to the same contact, the most recently active first. */
  rooms: SessionRow[];
}

/** The contact that a room is linked to; null for other threads and for unlinked rooms. */
export function roomPerson(rows: SessionRow[], session: string): RoomPerson | null {
  const row = rows.find((one) => one.session === session);
  const contact = isRoom(row) ? row?.contact : null;
  if (!contact?.id) return null;
  const rooms = rows.filter((one) => isRoom(one) && one.contact?.id === contact.id);
  return {
    id: contact.id,
    name: contact.name ?? '',
    rooms: highestFirst(rooms, ({ recap, at }) => recap?.at ?? at ?? 0),
  };
}
