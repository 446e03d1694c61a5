/*
 * Keeps the background agents and commands of each session and serves the routes that list, read,
 * message and stop them. The lists live in `state.work`. `publishWork` derives the counts and
 * items of a thread from them and pushes a new snapshot to its streams. Nothing watches the map,
 * so the stop routes change the state first and publish afterwards.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { message, type SampleMessage } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { addAgentSamples } from '../../samples/threads/backgroundAgents';
import { defineSubject } from '../../subject';

export interface SampleAgent {
  run: Json & { id: string; status: string; description: string };
  messages: SampleMessage[];
}

interface Work {
  agents: SampleAgent[];
  /**
   * A command has no status: being in this list means that it runs, and stopping it means removing
   * it.
   */
  commands: { id: string; description: string; started: number }[];
}

export interface AgentsState {
  /** By session. Call `publishWork` after changing it. */
  work: Map<string, Work>;
}

/**
 * A session without an entry gets a fresh object that is not put into the map, so changes to it
 * are lost. To add work for a new session, set the entry in `work`.
 */
const workOf = ({ work }: AgentsState, session = ''): Work => work.get(session) ?? { agents: [], commands: [] };

/** Writes a thread's background work into its snapshot, and sends that to its streams. */
export function publishWork(state: AgentsState, server: StandIn, session = ''): void {
  const { agents, commands } = workOf(state, session);
  const running = agents.map(({ run }) => run).filter(({ status }) => status === 'running');
  const items = [
    ...running.map(({ id, description, started_at }) => ({ id, kind: 'agent', description, started: started_at })),
    ...commands.map((command) => ({ ...command, kind: 'command' })),
  ];
  const thread = server.thread(session);
  // Agents that have ended still count in `total` but are missing from `items`: three agents of
  // which one runs give total 3 and running 1.
  thread.more.agents = { total: agents.length, running: running.length };
  thread.more.background = items.length ? { agents: running.length, commands: commands.length, items } : null;
  thread.push('snapshot', thread.snapshot());
}

function agentOf(state: AgentsState, { session, id }: Record<string, string | undefined>): SampleAgent {
  const agent = workOf(state, session).agents.find(({ run }) => run.id === id);
  if (!agent) throw new HttpError(404, 'No such agent.');
  return agent;
}

/**
 * Changes the stored run and messages in place, so the next `publishWork` and the log route see
 * the result.
 */
function stop({ run, messages }: SampleAgent): void {
  Object.assign(run, { status: 'stopped', ended_at: nowSeconds() });
  for (const one of messages) one.turn = { running: false };
}

/** The agents and commands that a thread runs in the background. */
export const backgroundAgents = defineSubject({
  features: { task_stop: true },
  state: (): AgentsState => ({ work: new Map() }),
  routes: (state, server) => [
    get('/threads/:session/agents', ({ params }) => ({
      agents: workOf(state, params.session).agents.map(({ run }) => run),
    })),
    get('/threads/:session/agents/:id/log', ({ params, query }) => {
      const { run, messages } = agentOf(state, params);
      // A missing or unknown `before` gives -1, and the page then ends with the newest message.
      const before = messages.findIndex(({ id }) => id === query.get('before'));
      const end = before < 0 ? messages.length : before;
      // With 50 messages and no query, start is 20 and end is 50, so `older` is true. Asking again
      // with the id of the message at index 20 gives 0 to 20, and `older` is false.
      const start = Math.max(0, end - Number(query.get('limit') ?? 30));
      return { agent: run, messages: messages.slice(start, end), older: start > 0 };
    }),
    post('/threads/:session/agents/:id/stop', ({ params }) => {
      const agent = agentOf(state, params);
      stop(agent);
      publishWork(state, server, params.session);
      return { agent: agent.run, via: 'stop_task' };
    }),
    post('/threads/:session/agents/:id/message', ({ params, body }) => {
      const { run, messages } = agentOf(state, params);
      messages.push(message('user', String(body.text)));
      return { queued: run.status === 'running' };
    }),
    post('/threads/:session/tasks/:id/stop', ({ params }) => {
      const work = workOf(state, params.session);
      const others = work.commands.filter(({ id }) => id !== params.id);
      // The id may belong to a command or an agent. An unchanged length means that no command had
      // it, so it is looked up among the agents, which answers 404 before anything is published.
      if (others.length < work.commands.length) work.commands = others;
      else stop(agentOf(state, params));
      publishWork(state, server, params.session);
    }),
  ],
  samples(state, server) {
    addAgentSamples(state, server);
    for (const session of state.work.keys()) publishWork(state, server, session);
  },
});
