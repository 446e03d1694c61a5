import { useSessionStates } from '~/core/sessions/reads/states';
import { useOverrides } from '~/core/sessions/rows/overrides';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { own } from '~/lib/data/records';
import { threadStatus } from './threadStatus';
import { useThreadRow } from './useThreadRow';

/** A thread's kind and state, from its stream, the lists and this device's own changes. */
export function useThreadFacts(session: string, live: ThreadLive) {
  const row = useThreadRow(session);
  const { isSealed, isEndedHere, effectiveProject } = useOverrides();
  const listed = own(useSessionStates(), session);
  const ended = isEndedHere(session);
  const harness = row?.harness ?? '';
  const hasAgent = !isRoom(row) && harness !== 'quick';
  return {
    row,
    /** The agent that works in the thread; empty while it is not known, or where there is none. */
    agent: hasAgent ? harness : '',
    hasAgent,
    project: effectiveProject(session, live.project ?? row?.project),
    sealed: live.sealed || isSealed(session, row?.sealed),
    /** This device has just ended the thread's run. */
    ended,
    ...threadStatus({ live, row, listed, ended }),
  };
}
