import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { readMessages } from '~/core/model/messageTypes';
import { encoded, get, post, rawAnswer, withQuery } from '~/core/net/call';
import { flag, idText, list, maybe, maybeNumbers, number, text, texts } from '~/lib/data/fields';

const agentRun = v.object({
  id: idText,
  /** "running", "done", "failed" or "stopped". */
  status: text,
  /** The agent that started it; empty for one of the thread's own. */
  parent_id: v.fallback(idText, ''),
  ...texts('description', 'agent_type', 'current_step'),
  is_fork: flag,
  steps: number,
  ...maybeNumbers('started_at', 'last_at', 'ended_at'),
});

/** An agent that works for a thread in the background. Times are in seconds. */
export type AgentRun = v.InferOutput<typeof agentRun>;

export const fetchThreadAgents = (session: string, signal?: AbortSignal) =>
  get(encoded`/threads/${session}/agents`, v.object({ agents: list(agentRun) }), signal);

const agentLog = v.object({
  agent: agentRun,
  messages: v.pipe(v.unknown(), v.transform(readMessages)),
  /** Earlier messages exist. */
  older: flag,
});
export type AgentLog = v.InferOutput<typeof agentLog>;

/** What an agent did, oldest first; `before` names the message that an earlier page ends at. */
export function fetchAgentLog(
  session: string,
  agent: string,
  { limit = 30, before }: { limit?: number; before?: string } = {},
  signal?: AbortSignal,
) {
  const path = withQuery(encoded`/threads/${session}/agents/${agent}/log`, { messages: 1, limit, before });
  return get(path, agentLog, signal);
}

/** `via` is "stop_task" when the agent was stopped; else it was only asked to stop. */
export const stopThreadAgent = (session: string, agent: string) =>
  post(encoded`/threads/${session}/agents/${agent}/stop`, {}, v.object({ agent: maybe(agentRun), via: text }), {
    session,
  });

/** Stops a command that runs in the background. One that is gone already counts as stopped. */
export async function stopThreadTask(session: string, task: string): Promise<void> {
  try {
    await post(encoded`/threads/${session}/tasks/${task}/stop`, {}, rawAnswer, { session });
  } catch (error) {
    if (statusOf(error) !== 404) throw error;
  }
}

/** `queued`: the agent reads it once its step is done. */
export const messageThreadAgent = (session: string, agent: string, words: string) =>
  post(encoded`/threads/${session}/agents/${agent}/message`, { text: words }, v.object({ queued: flag }), {
    session,
  });
