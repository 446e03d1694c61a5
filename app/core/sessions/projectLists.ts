import type { SessionRow } from '~/core/model/sessionRow';
import { homeServer, threadHolders } from '~/core/net/routing/threadServers';
import { cachedTargets } from '~/core/sessions/cachedLists';
import { formatLocale } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';
import { own } from '~/lib/data/records';
import { nowSeconds } from '~/lib/time';
import { otherProject, type ProjectGroups, projectOf } from './projects';
import type { TargetsList } from './reads/listAnswers';
import { knownSessions } from './rows/knownSessions';
import { threadSortKey } from './threadOrder';

/** A group with its projects, or one project alone. */
interface ProjectBlock {
  group?: string;
  names: string[];
}

/** Gathers each group's projects at the position of its first one. */
export function groupProjects(keys: string[], groups: ProjectGroups): ProjectBlock[] {
  const blocks = groupBy(keys, (key) =>
    JSON.stringify(own(groups, key) ? { group: own(groups, key)?.group } : { key }),
  );
  return [...blocks.values()].map((names) => ({ group: own(groups, names[0] ?? '')?.group, names }));
}

/** A project, and whether one of its sessions runs. */
interface ProjectTally {
  name: string;
  live: boolean;
}

/** The projects of some sessions, the one with the newest activity first. */
export function projectTallies(rows: SessionRow[], now = nowSeconds()): ProjectTally[] {
  const { compare } = new Intl.Collator(formatLocale());
  const tallies = [...groupBy(rows, projectOf)].map(([name, own]) => ({
    name,
    live: own.some(({ live }) => live),
    at: own.reduce((newest, row) => Math.max(newest, threadSortKey(row, now)[0]), 0),
  }));
  const isOther = (name: string) => Number(name === otherProject);
  tallies.sort((one, two) => isOther(one.name) - isOther(two.name) || two.at - one.at || compare(one.name, two.name));
  return tallies.map(({ name, live }) => ({ name, live }));
}

/** The user's active projects, excluding archived ones and the "no project" entry. */
export const activeProjects = (rows: SessionRow[]): ProjectTally[] =>
  projectTallies(rows.filter(({ archived }) => !archived)).filter(({ name }) => name !== otherProject);

/** The projects that some threads can be moved to: those that all of their servers have. */
export function knownProjects(sessions: string[]): ProjectTally[] {
  const [holderOf, home] = [threadHolders(), homeServer() ?? ''];
  const serverOf = (session: string) => holderOf(session) ?? home;
  const rows = groupBy(knownSessions(), ({ session }) => serverOf(session));
  const places = groupBy(cachedTargets()?.places ?? [], ({ server }) => server?.base ?? home);
  const own = [...new Set(sessions.map(serverOf))].map((server) => [
    ...(rows.get(server) ?? []),
    // The threads of a project may have rested for too long to be listed.
    ...(places.get(server) ?? []).map(({ name }) => ({ session: '', title: '', project: name })),
  ]);
  const shared = own.map((ofOne) => new Set(activeProjects(ofOne).map(({ name }) => name)));
  return activeProjects(own.flat()).filter(({ name }) => shared.every((names) => names.has(name)));
}

/** Where a new chat of a project starts: in a known root that its sessions use, else where most of them are. */
export function projectFolderFor(
  rows: SessionRow[],
  roots: TargetsList['places'],
  project?: string,
): string | undefined {
  if (!project || project === otherProject) return undefined;
  const own = rows.filter((row) => row.cwd && projectOf(row) === project);
  const folders = [...groupBy(own, ({ cwd = '' }) => cwd)];
  const root = roots.find(({ path }) => folders.some(([folder]) => folder === path));
  if (root) return root.path;
  folders.sort(([, one], [, other]) => other.length - one.length);
  return folders[0]?.[0] ?? roots.find(({ name }) => name === project)?.path;
}
