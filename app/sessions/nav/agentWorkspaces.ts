/*
 * Finds the workspaces of agents, either as the server lists them or from the folders that
 * sessions ran in, and sorts them for display.
 */
import type { SessionRow } from '~/core/model/sessionRow';
import { otherProject, projectOf } from '~/core/sessions/projects';
import type { AgentWorkspace, TargetsList } from '~/core/sessions/reads/listAnswers';
import { formatLocale } from '~/i18n/runtime';

/**
 * Matches only a folder directly under "agents": "/home/ada/agents/ledger/" gives "ledger", while
 * "/home/ada/agents/ledger/books" gives nothing.
 */
const agentFolder = /\/agents\/([^/]+)\/?$/;

/** Derives the workspaces from the sessions, for servers that do not list them. */
function workspacesOf(sessions: SessionRow[]): AgentWorkspace[] {
  const found = new Map<string, AgentWorkspace>();
  for (const row of sessions) {
    const [, id] = agentFolder.exec(row.cwd ?? '') ?? [];
    const project = projectOf(row);
    // The first session of a project wins, so its folder becomes the path.
    if (!id || project === otherProject || found.has(project)) continue;
    const name = id.charAt(0).toUpperCase() + id.slice(1);
    found.set(project, { project, id, name, path: row.cwd ?? '', front: id === 'front' });
  }
  return [...found.values()];
}

/** The workspaces of the user's own agents, the front agent's first. */
export function agentWorkspaces(
  list: Pick<TargetsList, 'sessions' | 'agent_workspaces'> | undefined,
): AgentWorkspace[] {
  if (!list) return [];
  const { compare } = new Intl.Collator(formatLocale());
  // Copied before sorting, so a list from the server keeps its order. An empty list counts as an
  // answer, and nothing is derived then.
  return [...(list.agent_workspaces ?? workspacesOf(list.sessions))].sort(
    (one, other) => Number(other.front) - Number(one.front) || compare(one.name, other.name),
  );
}

/**
 * The folder decides only when no kind is given.
 */
export const isAgentWorkspace = ({ kind, path }: Pick<AgentWorkspace, 'kind' | 'path'>) =>
  kind ? kind === 'agent' : agentFolder.test(path);
