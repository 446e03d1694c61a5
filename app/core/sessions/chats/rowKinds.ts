import { isNewerThanSeen, isUnseen } from '~/core/notices';
import { harnessNames } from '~/core/sessions/harnesses';
import type { SessionRow } from '~/core/sessions/sessionRow';

/** A chat with people, and not a thread of an agent. */
export const isRoom = ({ harness }: Pick<SessionRow, 'harness'>) => harness === 'matrix';

/** The agent that a thread runs on; one that this app does not know yet counts as Claude. */
export const harnessOf = ({ harness = '' }: Pick<SessionRow, 'harness'>) =>
  Object.hasOwn(harnessNames, harness) ? harness : 'claude';

export const networkIdOf = ({ network }: SessionRow) => network?.id ?? '';
export const rowNetworkName = ({ network }: SessionRow) => network?.name || 'Matrix';

/** How much of a conversation is read aloud. */
export const speechLevelOf = ({ speech, priority }: SessionRow) => speech || (priority ? 'auto' : 'normal');

/** Whether a thread's folder holds work that is not pushed yet. */
export const hasChanges = ({ changes }: SessionRow) => (changes?.files ?? 0) > 0 || (changes?.commits ?? 0) > 0;

/** Whether people have written what the user has not read, here or on another device. */
export function isUnread({ session, marked_unread, read_up_to, recap }: SessionRow): boolean {
  if (marked_unread) return true;
  if (read_up_to?.at && recap?.at && read_up_to.at >= recap.at) return false;
  return isUnseen(session) || Boolean(recap?.at && isNewerThanSeen(session, recap.at * 1_000));
}
