import type { SessionRow } from '~/core/model/sessionRow';
import { cachedTargets, targetsStore } from '~/core/sessions/cachedLists';
import { translate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import type { TargetsList } from './reads/listAnswers';

/** The key of the sessions that belong to no project. */
export const otherProject = 'Other';

/** The groups that the user has put projects into, by project key. */
export type ProjectGroups = TargetsList['project_groups'];

const noGroups: ProjectGroups = {};
export const projectGroups = (): ProjectGroups => cachedTargets()?.project_groups ?? noGroups;

/** The key that a session is filed under. */
export const projectOf = ({ project }: SessionRow) => project?.trim() || otherProject;

/** What a project is called where its group does not show. */
export function projectLabel(key: string, groups = projectGroups(), t = translate): string {
  if (key === otherProject) return t('threads.otherProject');
  const entry = own(groups, key);
  return entry ? `${entry.group} / ${entry.name}` : key;
}

/** Names projects for a component, anew when the groups arrive or change. */
export function useProjectLabel(): (key: string) => string {
  const t = useTranslate();
  const groups = useStore(targetsStore, (list) => list?.project_groups);
  return (key) => projectLabel(key, groups, t);
}

/** What a project is called below its group's heading. */
export const projectShortName = (key: string, groups = projectGroups(), t = translate) =>
  own(groups, key)?.name ?? projectLabel(key, groups, t);
