import { useState } from 'react';
import { type AgentLog, type AgentRun, fetchAgentLog } from '~/core/api/conversations/threadAgents';
import { mergeLatestPage, prependMessages } from '~/core/model/messages';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useAction } from '~/lib/async/useAction';
import { isRunningAgent } from './agents';

const agentLogPageSize = 30;
const earlierPageSize = 60;
const agentLogPollMs = 3_000;
const afterFailureMs = 15_000;

interface LogState extends Omit<AgentLog, 'agent'> {
  /** Null until the first answer. */
  agent: AgentRun | null;
  /** Why the last request failed. */
  error?: Error;
  /** The log will not grow any more. */
  complete: boolean;
}

const unloaded: LogState = { agent: null, messages: [], older: false, complete: false };

/** A background agent's log, refreshed while the agent runs. Key its component by the session and the agent. */
export function useAgentLog(session: string, id: string) {
  const [log, setLog] = useState(unloaded);
  const paging = useAction({ quiet: true });

  const read = async (signal: AbortSignal) => {
    try {
      const page = await fetchAgentLog(session, id, { limit: agentLogPageSize }, signal);
      const { agent } = page;
      const complete = !isRunningAgent(agent);
      if (!signal.aborted) setLog((now) => ({ ...mergeLatestPage(now, page), agent, complete }));
    } catch (error) {
      if (!signal.aborted) setLog((now) => ({ ...now, error: toError(error) }));
    }
  };
  const delay = () => (log.error ? afterFailureMs : agentLogPollMs);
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
    setAgent: (agent: AgentRun) => setLog((now) => ({ ...now, agent })),
    earlier: { loading: paging.busy, error: paging.error?.message ?? '', load: loadEarlier },
  };
}
