import { markSession, postSessionRead } from '~/core/api/conversations/sessionMarks';
import { isAway, retryWhenBack } from '~/core/net/serverReturns';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { changeRow } from '~/core/sessions/rows/rowChanges';
import { type UntoldRead, untoldReads } from '~/core/sessions/seen/marks';
import { sameJson } from '~/lib/data/records';

/** What the servers hadn't heard when the app ended, and this page hasn't told by itself since. */
let earlierReads = untoldReads.get();

/**
 * Tells a server what the user has read; one that is away once it is back, unless the user has read on or marked the thread
 * unread since. Resolves to the answer, if there is one.
 */
export function tellRead<T>(read: UntoldRead, send: () => Promise<T>): Promise<T | undefined> {
  const { session, id } = read;
  const isReplaced = (other: UntoldRead) => other.session === session && !other.id === !id;
  const isThis = (other: UntoldRead) => sameJson(other, read);
  const isStillTrue = () => untoldReads.get().some(isThis) && !knownSession(session)?.marked_unread;

  async function tell(): Promise<T | undefined> {
    try {
      return await send();
    } catch (error) {
      if (!isAway(error)) return undefined;
      await new Promise<void>((resolve) => retryWhenBack(error, resolve));
      return isStillTrue() ? tell() : undefined;
    }
  }

  earlierReads = earlierReads.filter((other) => !isReplaced(other));
  untoldReads.set((all) => [...all.filter((other) => !isReplaced(other)), read]);
  return tell().finally(() => untoldReads.set((all) => all.filter((other) => !isThis(other))));
}

/** Takes back a thread's unread mark, since the user has opened it. */
export async function unmarkOpened(session: string): Promise<void> {
  const unmarked = { marked_unread: false };
  const change = changeRow(session, unmarked);
  const answer = await tellRead({ session }, () => markSession({ session, unread: false }));
  if (answer) change.accept(unmarked);
  else change.undo();
}

export function tellEarlierReads(): void {
  for (const { session, id } of earlierReads) {
    if (id) void tellRead({ session, id }, () => postSessionRead({ session, why: 'open', id }));
    else void unmarkOpened(session);
  }
}
