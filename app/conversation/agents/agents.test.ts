/*
 * Checks the order and nesting of the agent tree, the counts in the summary, and how run times are
 * worded.
 */
import { expect, test } from 'vitest';
import type { AgentRun } from '~/core/api/conversations/threadAgents';
import { durationText } from '~/i18n/durationText';
import { type Translate, translate } from '~/i18n/runtime';
import { agentDuration, agentsSummary, agentTree } from './agents';

const t = translate as Translate;
/**
 * The cast lets a test leave out the fields it does not need.
 */
const run = (id: string, more: Partial<AgentRun> = {}) =>
  ({ id, status: 'done', parent_id: '', started_at: 0, ...more }) as AgentRun;

test('agents are listed under their parents; a missing parent or the agent itself makes a root, a cycle nothing', () => {
  const runs = [
    run('self', { parent_id: 'self', last_at: 9 }),
    run('child', { parent_id: 'busy' }),
    run('busy', { status: 'running', started_at: 5 }),
    run('orphan', { parent_id: 'gone', last_at: 3 }),
    run('x', { parent_id: 'y' }),
    run('y', { parent_id: 'x' }),
  ];
  const listed = (sort: 'running' | 'start') =>
    agentTree(runs, sort).map(({ row, level }) => '>'.repeat(level) + row.id);
  // 'busy' leads because it runs; then 'self', last active at 9, comes before 'orphan' at 3. By
  // start, the two tie at 0 and their ids decide. 'x' and 'y' hang under each other, so the walk
  // from the roots never reaches them.
  expect(listed('running')).toEqual(['busy', '>child', 'self', 'orphan']);
  expect(listed('start')).toEqual(['orphan', 'self', 'busy', '>child']);
});

test('the summary counts the list by status, and uses the thread’s counts until there is one', () => {
  const runs = [run('a', { status: 'failed' }), run('b', { status: 'running' }), run('c', { status: 'paused' })];
  // The list outweighs the nine of the counts, and 'paused' has no tally.
  expect(agentsSummary(t, { total: 9, running: 9 }, runs)).toEqual(['1 running', '1 failed']);
  expect(agentsSummary(t, { total: 3, running: 0 })).toEqual(['3 finished']);
});

test('run times', () => {
  expect([-4, 59.9, 61, 3_725].map((seconds) => durationText(t, seconds))).toEqual(['0s', '59s', '1m 01s', '1h 2m']);
  // A running agent counts to 30 despite its `last_at`; otherwise `ended_at` goes before
  // `last_at`.
  const runs = [{ status: 'running', last_at: 5 }, { ended_at: 7, last_at: 5 }, { last_at: 5 }];
  expect(runs.map((more) => agentDuration(t, run('a', more), 30))).toEqual(['30s', '7s', '5s']);
});
