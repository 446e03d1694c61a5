/*
 * Narrows search hits by show, project and harness, and puts that choice into words. A search that
 * comes from the list of threads gets its filter from the list's own, with some shows widened to
 * "all". Each hit is then tested by its own fields, and the tests run in sequence, so a row has to
 * pass the project and the harness before its show counts.
 */
import { agentLabel } from '~/core/sessions/harnesses';
import { otherProject, projectLabel } from '~/core/sessions/projects';
import { harnessOf } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { translate } from '~/i18n/runtime';
import { chatsShowLabels } from '~/sessions/chats/chatsLabels';
import type { ThreadFilter, ThreadShow } from './threadFilter';

/** What the search page narrows its hits by. */
export type SearchFilter = Pick<ThreadFilter, 'show' | 'project' | 'harness'>;

export const defaultSearchFilter: SearchFilter = { show: 'all', project: null, harness: null };

/**
 * "active" is left out, so a search that comes from a list on "active" starts with "all" and finds
 * archived threads too.
 */
const carriedShows: ThreadShow[] = ['live', 'closed', 'archived'];

/** The filter that a search starts with when it comes from the list of threads. */
export const searchFilterFrom = ({ show, project, harness }: ThreadFilter): SearchFilter => ({
  show: carriedShows.includes(show) ? show : 'all',
  project,
  harness,
});

export const isDefaultSearchFilter = ({ show, project, harness }: SearchFilter) =>
  show === 'all' && !project && !harness;

export function searchFilterLabel({ show, project, harness }: SearchFilter, t = translate): string {
  const parts = [
    show !== 'all' && t(chatsShowLabels[show]),
    project && projectLabel(project, undefined, t),
    harness && agentLabel(harness),
  ];
  // With the defaults the parts are false, null and null, which join to an empty text, so the
  // label of "all" stands in.
  return parts.filter(Boolean).join(' · ') || t(chatsShowLabels.all);
}

type SearchedRow = Pick<SessionRow, 'project' | 'harness' | 'archived' | 'live'>;

/** Tests a hit by its own flags, without the local overrides. */
export function searchRowMatches(row: SearchedRow, { show, project, harness }: SearchFilter): boolean {
  // A row without a project counts as `otherProject`, so choosing that one finds the rows that
  // name none.
  if (project && (row.project || otherProject) !== project) return false;
  if (harness && harnessOf(row) !== harness) return false;
  if (show === 'archived') return row.archived === true;
  // Archived wins over live: a row with both flags shows under "archived" and not under "live".
  if (show === 'live') return !row.archived && row.live === true;
  // An unset live flag counts as not live, so such a row is closed.
  if (show === 'closed') return !row.archived && !row.live;
  // "all" lets archived rows through as well, while "active" keeps them out.
  return show !== 'active' || !row.archived;
}
