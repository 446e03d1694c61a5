import { currentServerBase } from '~/core/pairing/serverBase';
import { isBridgedSession } from '~/core/sessions/ids';
import { fetchLocalChats, hasLocalChats } from './localServer';

/** By server: whether the phone's chats may be given new titles there; undefined while it is being asked. */
const names = new Map<string, boolean | undefined>();

/** Asks the current server once whether it takes new titles for the phone's chats. */
export async function learnLocalNames(): Promise<void> {
  const base = currentServerBase();
  if (names.has(base)) return;
  names.set(base, undefined);
  try {
    names.set(base, (await hasLocalChats()) && (await fetchLocalChats()).names === true);
  } catch {
    names.delete(base);
  }
}

/** Whether a conversation can be given a new title. */
export const canRename = (session: string) => !isBridgedSession(session) || names.get(currentServerBase()) === true;
