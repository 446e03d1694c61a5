import { markSession } from '~/core/api/conversations/sessionMarks';
import { isAway, retryWhenBack } from '~/core/net/serverReturns';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { changeRow } from '~/core/sessions/rows/rowChanges';

/**
 * Tells a server that the user has read a thread; one that is away once it is back, unless the user has marked the thread
 * unread since. Resolves to the answer, if there is one.
 */
export const tellRead = <T>(session: string, send: () => Promise<T>): Promise<T | undefined> =>
  send().catch((error) => {
    if (!isAway(error)) return undefined;
    return new Promise<T | undefined>((resolve) => {
      const again = () => resolve(knownSession(session)?.marked_unread ? undefined : tellRead(session, send));
      retryWhenBack(error, again);
    });
  });

/** Takes back a thread's unread mark, since the user has opened it. */
export async function unmarkOpened(session: string): Promise<void> {
  const unmarked = { marked_unread: false };
  const change = changeRow(session, unmarked);
  const answer = await tellRead(session, () => markSession({ session, unread: false }));
  if (answer) change.accept(unmarked);
  else change.undo();
}
