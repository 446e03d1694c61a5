/*
 * Checks how sessions turn into the menu's two lists: recent projects by time, and agent
 * workspaces by folder. Both use made-up rows and need no server.
 */
import { expect, test } from 'vitest';
import { room, thread } from '~/core/sessions/rows/testRows';
import { agentWorkspaces } from './agentWorkspaces';
import { recentProjects } from './recentProjects';

/**
 * Without `live` and `at`, a row's time has to come from `rested` or `recap`.
 */
const ended = { live: false, at: undefined };

test('recent projects are sorted by their latest activity, checkouts included', () => {
  const rows = [
    thread('1', { ...ended, project: 'old', rested: { at: 5 } }),
    thread('2', { ...ended, project: 'fix', recap: { text: '', at: 9 } }),
    thread('3', { project: 'now' }),
    thread('4', { project: 'hidden' }),
    thread('5'),
    room('6', { project: 'people' }),
    thread('7', { ...ended, project: 'site', at: 2 }),
  ];
  // "fix" is a clone of "site", so its 9 counts for "site" and beats that project's own 2. This
  // puts "site" ahead of "old" with 5.
  const checkouts = { fix: { of: 'site', how: 'clone', branch: '' } };
  expect(recentProjects(rows, 15, new Set(['hidden']), checkouts)).toEqual(['now', 'site', 'old']);
  expect(recentProjects(rows, 1, new Set(['hidden']), checkouts)).toEqual(['now']);
});

test('workspaces are derived from the sessions when the server lists none', () => {
  // "loose" has no project, "books" lies too deep, and the fifth row repeats "p-front", so two
  // workspaces remain.
  const sessions = [
    thread('1', { cwd: '/home/ada/agents/ledger/', project: 'p-ledger' }),
    thread('2', { cwd: '/home/ada/agents/front', project: 'p-front' }),
    thread('3', { cwd: '/home/ada/agents/loose' }),
    thread('4', { cwd: '/home/ada/agents/ledger/books', project: 'books' }),
    thread('5', { cwd: '/elsewhere/agents/other', project: 'p-front' }),
  ];
  const found = agentWorkspaces({ sessions });
  expect(found.map(({ name, path }) => `${name} ${path}`)).toEqual([
    'Front /home/ada/agents/front',
    'Ledger /home/ada/agents/ledger/',
  ]);
  // An empty list from the server must not fall back to the sessions.
  expect(agentWorkspaces({ sessions, agent_workspaces: [] })).toEqual([]);
});
