import { useThreadPage } from '~/conversation/context/pageContext';
import { markThreadHeard } from '~/core/api/speech/heard';
import type { ServerMessage } from '~/core/model/messageTypes';
import { serverOf } from '~/core/net/routing/threadServers';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { markHeard } from '~/speech/store/heardMarks';

/** The spoken ids of the unheard replies at the end of a thread, oldest first. A room may have heard ones between. */
export function unheardReplies(messages: ServerMessage[], isRoom: boolean): Id[] {
  const ids: Id[] = [];
  for (const { role, peer, compacted, spoken } of messages.toReversed()) {
    if (role !== 'assistant' && !peer && !compacted) break;
    if (role !== 'assistant' || !spoken) continue;
    if (spoken.unheard && spoken.id !== undefined) ids.unshift(spoken.id);
    else if (!isRoom) break;
  }
  return ids;
}

/** Marks all of a thread's replies as heard, and resolves to whether that worked. */
export async function markWholeThreadHeard(
  session: string,
  thread: LiveThread,
  onFailed: (error: unknown) => void,
): Promise<boolean> {
  const answer = await markThreadHeard(session).catch(onFailed);
  if (answer?.marked) thread.refresh();
  return answer !== undefined;
}

/** The page's unheard replies, and how to mark them heard. */
export function useHeardMarks() {
  const { session, thread, row } = useThreadPage();
  // Selected as one text, so that a streamed word does not re-render the caller.
  const ids = useStore(thread.view, ({ messages }) => JSON.stringify(unheardReplies(messages, isRoom(row))));
  const unheard: Id[] = JSON.parse(ids);
  return { unheard, markHeard: () => markHeard(unheard, () => thread.refresh(), serverOf(session)) };
}
