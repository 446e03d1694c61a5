import * as v from 'valibot';
import { validEntries } from '~/lib/data/fields';
import { storedStore, textCodec } from '~/lib/store';

const readMode = v.picklist(['open', 'reply']);

/** When a chat is marked read on its network: as soon as it is opened, or only once the user has dealt with it. */
export type ReadMode = v.InferOutput<typeof readMode>;

const usual = storedStore<ReadMode>('mivora.phoneBridges.readDefault', readMode, 'open', textCodec);

/** By room of the companion. */
const ofRooms = storedStore<Record<string, ReadMode>>('mivora.phoneBridges.readModes', validEntries(readMode), {});

/** Stores the server's default mode; unknown values are ignored. */
export function setDefaultReadMode(mode: string): void {
  if (v.is(readMode, mode)) usual.set(mode);
}

/** The mode of a room, and whether it is the room's own. */
export function readReceiptMode(room: string): { mode: ReadMode; own: boolean } {
  const own = ofRooms.get()[room];
  return { mode: own ?? usual.get(), own: own !== undefined };
}

/** Gives a room a mode of its own, or takes it away. */
export function setRoomReadMode(room: string, mode: ReadMode | 'default'): void {
  const { [room]: _, ...others } = ofRooms.get();
  ofRooms.set(mode === 'default' ? others : { ...others, [room]: mode });
}
