/*
 * Reduces sessions to one latest time per project, then sorts and cuts the result. Rooms, excluded
 * projects and sessions without a project of their own don't count.
 */
import type { SessionRow } from '~/core/model/sessionRow';
import { inServerTime } from '~/core/net/routing/serverClock';
import { otherProject, projectOf } from '~/core/sessions/projects';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { type Checkouts, checkoutOrigin } from '~/sessions/chats/checkouts';

/** The projects that the user's agents worked in last, the newest first. Work in a checkout counts for its project. */
export function recentProjects(
  sessions: SessionRow[],
  limit: number,
  excluded: ReadonlySet<string>,
  checkouts?: Checkouts,
): string[] {
  const newest = new Map<string, number>();
  for (const row of sessions) {
    if (isRoom(row)) continue;
    const project = checkoutOrigin(projectOf(row), checkouts);
    if (project === otherProject || excluded.has(project)) continue;
    // For a session that isn't live, the first time that is set counts, and 0 if none is, which
    // sorts it last.
    const at = row.live ? inServerTime(row.session) : (row.at ?? row.rested?.at ?? row.recap?.at ?? 0);
    // Keeps the larger time, so the order of the sessions doesn't matter: 9 followed by 2 stays 9.
    newest.set(project, Math.max(at, newest.get(project) ?? 0));
  }
  const byTime = [...newest].sort(([, one], [, other]) => other - one);
  return byTime.slice(0, limit).map(([project]) => project);
}
