import { useOverrides } from '~/core/sessions/overrides';
import { isRoom } from '~/core/sessions/rowKinds';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { own } from '~/lib/data/records';
import { standingOf } from './header/standing';
import { useThreadRow } from './useThreadRow';

/** What kind of thread this is and how it stands, as its stream, the lists and this device's own changes tell. */
export function useThreadFacts(session: string, live: ThreadLive) {
  const row = useThreadRow(session);
  const { isSealed, isLocalLive } = useOverrides();
  const listed = own(useSessionStates(), session);
  const ended = isLocalLive(session);
  const harness = row?.harness ?? '';
  const hasAgent = !isRoom(row) && harness !== 'quick';
  return {
    row,
    /** The agent that works in the thread; empty while it is not known, or where there is none. */
    agent: hasAgent ? harness : '',
    canBranch: hasAgent,
    sealed: live.sealed || isSealed(session, row?.sealed),
    /** This device has just ended the thread's run. */
    ended,
    ...standingOf({ live, row, listed, ended }),
  };
}
