import * as v from 'valibot';
import type { AgentRun } from '~/core/api/conversations/threadAgents';
import type { AgentCounts } from '~/core/thread/state';
import { durationText } from '~/i18n/durationText';
import type { Translate } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';
import { storedStore, textCodec } from '~/lib/store';
import { clip } from '~/lib/text';

export type AgentsSort = 'running' | 'start';

/** The order in which the user wants a thread's background agents. */
export const agentsSort = storedStore<AgentsSort>(
  'mivora.chat.agentsSort',
  v.picklist(['running', 'start']),
  'running',
  textCodec,
);

export const isRunningAgent = ({ status }: AgentRun) => status === 'running';

const startOf = ({ started_at }: AgentRun) => started_at ?? 0;

function agentOrder(sort: AgentsSort): (one: AgentRun, other: AgentRun) => number {
  if (sort === 'start') return (one, other) => startOf(one) - startOf(other) || one.id.localeCompare(other.id);
  return (one, other) =>
    Number(isRunningAgent(other)) - Number(isRunningAgent(one)) ||
    (other.last_at ?? 0) - (one.last_at ?? 0) ||
    startOf(other) - startOf(one);
}

/** The agents in display order, each under the one that started it. Agents whose parents form a cycle are left out. */
export function agentTree(runs: AgentRun[], sort: AgentsSort): { row: AgentRun; level: number }[] {
  const ids = new Set(runs.map(({ id }) => id));
  const children = groupBy(runs, ({ id, parent_id }) => (parent_id !== id && ids.has(parent_id) ? parent_id : ''));
  const listed = new Set<string>();
  const walk = (parent: string, level: number): { row: AgentRun; level: number }[] =>
    (children.get(parent) ?? []).toSorted(agentOrder(sort)).flatMap((row) => {
      if (listed.has(row.id)) return [];
      listed.add(row.id);
      return [{ row, level }, ...walk(row.id, level + 1)];
    });
  return walk('', 0);
}

const statuses = [
  { status: 'running', label: 'agents.running', count: 'agents.nRunning' },
  { status: 'done', label: 'agents.done', count: 'agents.nDone' },
  { status: 'failed', label: 'agents.failed', count: 'agents.nFailed' },
  { status: 'stopped', label: 'agents.stopped', count: 'agents.nStopped' },
] as const;

export function agentStatusLabel(t: Translate, status: string): string {
  const known = statuses.find((one) => one.status === status);
  return known ? t(known.label) : clip(status, 20);
}

/** A thread's agents counted by status: from their list, or from the thread's counts until that has loaded. */
export function agentsSummary(t: Translate, counts: AgentCounts | null, runs?: AgentRun[]): string[] {
  const { total = 0, running = 0 } = counts ?? {};
  const tallies = runs?.length
    ? statuses.map(({ status, count }) => [count, runs.filter((run) => run.status === status).length] as const)
    : ([
        ['agents.nRunning', running],
        ['agents.nFinished', total - running],
      ] as const);
  return tallies.flatMap(([key, count]) => (count > 0 ? [t(key, { count })] : []));
}

/** How long an agent has run; `now` is in seconds. Empty when its start is not known. */
export function agentDuration(t: Translate, run: AgentRun, now: number): string {
  if (run.started_at === undefined) return '';
  const end = isRunningAgent(run) ? now : (run.ended_at ?? run.last_at ?? run.started_at);
  return durationText(t, end - run.started_at);
}
