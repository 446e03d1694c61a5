import { cachedTargets } from '~/core/cache/lists';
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
