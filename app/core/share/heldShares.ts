import { type SharedItem, sharedItem } from '~/core/native/files/shareIn';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';

/** What was shared while the app had no server, oldest first. It waits here until the app is paired. */
export const heldShares = storedStore<SharedItem[]>('mivora.share.held', validItems(sharedItem), []);
