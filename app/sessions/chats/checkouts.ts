import { cachedTargets } from '~/core/sessions/cachedLists';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';

/** Projects that are a worktree or a clone of another one, by their names. */
export type Checkouts = TargetsList['project_checkouts'];

const none: Checkouts = {};
export const projectCheckouts = (): Checkouts => cachedTargets()?.project_checkouts ?? none;

/** The project that a checkout originates from, following chains of checkouts. */
export function checkoutOrigin(project: string, checkouts = projectCheckouts()): string {
  const visited = new Set<string>();
  let name = project;
  while (!visited.has(name)) {
    visited.add(name);
    name = (Object.hasOwn(checkouts, name) && checkouts[name]?.of) || name;
  }
  return name;
}

/** The checkouts that originate from a project, by name. */
export const checkoutsOf = (project: string, checkouts = projectCheckouts()): string[] =>
  Object.keys(checkouts)
    .filter((name) => name !== project && checkoutOrigin(name, checkouts) === project)
    .sort((one, other) => one.localeCompare(other));

const withoutPrefix = (name: string) => name.replace(/^(p|proj)-/, '');

/** What tells a checkout from its origin: "fix" for "site-fix" beside "site". */
export function checkoutLabel(checkout: string, origin: string): string {
  const name = withoutPrefix(checkout);
  const start = withoutPrefix(origin);
  const rest = name.startsWith(start) ? name.slice(start.length) : '';
  return /^[-_.]./.test(rest) ? rest.slice(1) : name;
}
