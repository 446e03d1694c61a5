import { useRef, useState } from 'react';
import { type AgentLog, type AgentRun, fetchAgentLog } from '~/core/api/conversations/threadAgents';
import { mergeLatestPage, prependMessages } from '~/core/model/messages';
import { inServerTime } from '~/core/net/routing/serverClock';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useAction } from '~/lib/async/useAction';
import { isRunningAgent } from './agents';

const agentLogPageSize = 30;
const earlierPageSize = 60;
const agentLogPollMs = 3_000;
/** Until the first answer. */
const firstRetryMs = 15_000;

interface LogState extends Omit<AgentLog, 'agent'> {
  /** Null until the first answer. */
  agent: AgentRun | null;
  /** When the server told of the agent, in seconds on its clock. */
  toldAt: number;
  /** Why the last request failed. */
  error?: Error;
  /** The log will not grow any more. */
  complete: boolean;
}

const unloaded: LogState = { agent: null, toldAt: 0, messages: [], older: false, complete: false };

/** A background agent's log, refreshed while the agent runs. Key its component by the session and the agent. */
export function useAgentLog(session: string, id: string) {
  const [log, setLog] = useState(unloaded);
  const paging = useAction({ quiet: true });
  const hasAnswered = useRef(false);

  const read = async (signal: AbortSignal) => {
    try {
      const page = await fetchAgentLog(session, id, { limit: agentLogPageSize }, signal);
      const { agent } = page;
      const complete = !isRunningAgent(agent);
      const toldAt = inServerTime(session);
      hasAnswered.current = true;
      if (!signal.aborted) setLog((now) => ({ ...mergeLatestPage(now, page), agent, toldAt, complete }));
    } catch (error) {
      if (!signal.aborted) setLog((now) => ({ ...now, error: toError(error) }));
    }
  };
  const delay = () => (hasAnswered.current ? agentLogPollMs : firstRetryMs);
  const { runAgain } = usePoller(read, delay, { enabled: !log.complete });

  /** Resolves to whether there were earlier messages. */
  const loadEarlier = async () => {
    const before = log.messages[0]?.id;
    if (!before) return false;
    const arrived: string[] = [];
    await paging.run('earlier', async () => {
      const { messages, older } = await fetchAgentLog(session, id, { before, limit: earlierPageSize });
      arrived.push(...messages.map((message) => message.id));
      setLog((now) => ({
        ...now,
        messages: prependMessages(now.messages, messages),
        older: older && messages.length > 0,
      }));
    });
    return arrived.length > 0;
  };
  return {
    ...log,
    refresh: runAgain,
    setAgent: (agent: AgentRun) => setLog((now) => ({ ...now, agent, toldAt: inServerTime(session) })),
    earlier: { loading: paging.busy, error: paging.error?.message ?? '', load: loadEarlier },
  };
}
