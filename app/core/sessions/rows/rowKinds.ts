import { harnessNames } from '~/core/model/harnesses';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadServer } from '~/core/net/routing/threadServers';

/** A chat with people, and not a thread of an agent. */
export const isRoom = (row?: Pick<SessionRow, 'harness'>) => row?.harness === 'matrix';

/** The agent that a thread runs on; one that this app does not know yet counts as Claude. */
export const harnessOf = ({ harness = '' }: Pick<SessionRow, 'harness'>) =>
  Object.hasOwn(harnessNames, harness) ? harness : 'claude';

/** The id of a room's person, as text; empty without one. */
export const personIdOf = ({ contact }: Pick<SessionRow, 'contact'>) => String(contact?.id ?? '');

/** Tells a room's person from all others; empty without one. Each server numbers its own contacts. */
export function personKeyOf(row: Pick<SessionRow, 'contact' | 'session'>): string {
  const id = personIdOf(row);
  return id && `${threadServer(row.session) ?? ''} ${id}`;
}

export const networkIdOf = ({ network }: SessionRow) => network?.id ?? '';
export const rowNetworkName = ({ network }: SessionRow) => network?.name || 'Matrix';

/** A row's title, also where the server has shortened it for its lists. */
export const wholeTitle = ({ title, title_whole }: SessionRow) => title_whole || title;

/** How much of a conversation is read aloud. */
export const speechLevelOf = (row?: SessionRow) => row?.speech || (row?.priority ? 'auto' : 'normal');

/** When the last message came that a row tells of, in seconds. */
export const lastMessageAt = ({ recap, at = 0 }: Partial<SessionRow>) => recap?.at ?? at;

/**
 * Until when the user has read a thread on any device, in seconds. Who has answered people has read what they wrote, whether
 * their server says so or not; an agent may have answered for them.
 */
export function readUntil(row: SessionRow): number {
  const { read_up_to: read, recap, last_from_you: isAnswered, delegate } = row;
  return Math.max(read?.at ?? 0, isRoom(row) && isAnswered && !delegate ? (recap?.at ?? 0) : 0);
}

/** Whether a thread's folder holds work that is not pushed yet. */
export const hasChanges = ({ changes }: SessionRow) => (changes?.files ?? 0) > 0 || (changes?.commits ?? 0) > 0;

/** Whether a server's row is a chat that lives on one of the user's phones. */
export const isLocalRow = ({ local, harness }: SessionRow) => local === true || harness === 'local';
