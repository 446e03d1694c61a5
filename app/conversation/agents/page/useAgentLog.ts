/*
 * Keeps an agent's log in state, with its newest page refreshed by polling and older pages added
 * on request. Polls merge into the messages already held, while `loadEarlier` starts from the
 * first of them and puts what it gets in front. Both write through functional updates, so an
 * answer builds on the state of its arrival, not on that of its request.
 */
import { useState } from 'react';
import { type AgentLog, type AgentRun, fetchAgentLog } from '~/core/api/conversations/threadAgents';
import { errorText } from '~/core/net/apiError';
import { mergeLatestPage, prependMessages } from '~/core/thread/messages';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';

const agentLogPageSize = 30;
const earlierPageSize = 60;
const agentLogPollMs = 3_000;

interface LogState extends Omit<AgentLog, 'agent'> {
  agent: AgentRun | null;
  error: string;
  /** The first request has been answered, or has failed. */
  loaded: boolean;
}

const unloaded: LogState = { agent: null, messages: [], older: false, error: '', loaded: false };

/** A background agent's log, refreshed while the agent runs. Key its component by the session and the agent. */
export function useAgentLog(session: string, id: string) {
  const [log, setLog] = useState(unloaded);
  const paging = useAction();

  const refresh = () =>
    fetchAgentLog(session, id, { limit: agentLogPageSize }).then(
      (page) => setLog((now) => ({ ...mergeLatestPage(now, page), agent: page.agent, error: '', loaded: true })),
      (error) => setLog((now) => ({ ...now, error: errorText(error), loaded: true })),
    );
  // A failure after an answer keeps the last known agent, so one that was running is still polled.
  usePoller(refresh, () => agentLogPollMs, { enabled: !log.loaded || log.agent?.status === 'running' });

  /** Resolves to whether there were earlier messages. */
  const loadEarlier = async () => {
    const before = log.messages[0]?.id;
    if (!before) return false;
    const arrived: string[] = [];
    await paging.run('earlier', async () => {
      // An empty page ends the paging even if the server still reports `older`, since no new first
      // id would come of it.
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
    refresh,
    setAgent: (agent: AgentRun) => setLog((now) => ({ ...now, agent })),
    earlier: { loading: paging.busy, error: paging.error?.message ?? '', load: loadEarlier },
  };
}
