import { askCompanion, mayHaveCompanion } from '~/core/phone/companion/bridges';
import { type ReadMode, readReceiptMode, setRoomReadMode } from '~/core/phone/readMode';
import { phoneRoomOf } from './roomIds';
import { fetchRoomEvents } from './roomLog';

/** Sends a read receipt for a message to a phone chat's network. */
export async function tellPhoneRead(session: string, event: string): Promise<void> {
  const room = phoneRoomOf(session);
  if (room && mayHaveCompanion()) await askCompanion('read', { room, event });
}

/** Sends a read receipt for the newest message, or for `event` if none is listed. */
export async function tellPhoneReadAll(session: string, event: string): Promise<void> {
  const { messages } = await fetchRoomEvents(phoneRoomOf(session), 1);
  await tellPhoneRead(session, messages[0]?.event_id ?? event);
}

interface Read {
  /** The last message that was read. */
  id?: string;
  /** What the user did: "open", or anything that shows that they have dealt with it. */
  why?: string;
  /** Changes the room's mode. */
  mode?: ReadMode | 'default';
}

/** Records that a phone chat was read, and sends a receipt if the room's mode calls for one. */
export async function readPhoneRoom(session: string, { id, why, mode: chosen }: Read) {
  const room = phoneRoomOf(session);
  if (chosen) setRoomReadMode(room, chosen);
  const { mode, own } = readReceiptMode(room);
  const told = id && (why !== 'open' || mode === 'open') ? id : null;
  if (told) await askCompanion('read', { room, event: told });
  return { ok: true, session, mode, own, read: told };
}
