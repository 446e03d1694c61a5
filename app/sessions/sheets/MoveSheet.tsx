/*
 * Lists the projects other than the thread's own, those with a running session first and the rest
 * below. Each of the two sections arranges its names by project group and reports a click through
 * `onPick`. The sheet itself moves nothing; its hint says whether the move restarts a running
 * session or applies next time.
 */
import { Fragment } from 'react';
import { groupProjects } from '~/core/sessions/projectLists';
import { projectGroups, projectLabel, projectShortName } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Key } from '~/shell/ui/Key';
import './sheets.css';

interface MoveSheetProps {
  title: string;
  /** The thread's project. */
  current: string | null;
  /** `live`: a session runs in the project now. */
  projects: { name: string; live: boolean }[];
  /** The thread's session is running. */
  live: boolean;
  /**
   * The key for the docs appears only with this callback and a current project.
   */
  onDocs?: () => void;
  onPick: (project: string) => void;
  onClose: () => void;
}

/**
 * One headed menu of projects. Names in a group stand under its title in their short form; the
 * others show their full label.
 */
function ProjectSection({
  heading,
  names,
  onPick,
}: {
  heading: string;
  names: string[];
  onPick: (name: string) => void;
}) {
  const t = useTranslate();
  // Leaves out the heading too, so no title stands over an empty menu.
  if (names.length === 0) return null;
  const groups = projectGroups();
  return (
    <>
      <h3>{heading}</h3>
      <ChoiceMenu label={heading}>
        {groupProjects(names, groups).map(({ group, names: members }) => (
          <Fragment key={members[0]}>
            {group && <p className="project-group hint">{group}</p>}
            {members.map((name) => (
              <MenuItem key={name} className={group ? 'in-group' : ''} onClick={() => onPick(name)}>
                {group ? projectShortName(name, groups, t) : projectLabel(name, groups, t)}
              </MenuItem>
            ))}
          </Fragment>
        ))}
      </ChoiceMenu>
    </>
  );
}

/** Asks which project a thread moves to. */
export function MoveSheet({ title, current, projects, live, onDocs, onPick, onClose }: MoveSheetProps) {
  const t = useTranslate();
  // If `current` is null, nothing is left out.
  const others = projects.filter(({ name }) => name !== current);
  // Splits by the project's `live`, not the thread's, which only chooses the hint. With A live, B
  // not live and A current, the running section is empty and the other one holds B.
  const namesWhere = (running: boolean) => others.filter((one) => one.live === running).map(({ name }) => name);
  return (
    <ChoiceSheet label={t('thread.moveToProject')} title={title} className="move-thread-sheet" onClose={onClose}>
      <p className="hint">
        {current && <strong>{t('thread.inProject', { project: projectLabel(current, undefined, t) })} </strong>}
        {live ? `${t('thread.moveRestarts')} ${t('thread.moveWaitsForWork')}` : t('thread.moveNextTime')}
      </p>
      {onDocs && current && (
        <Key data-testid="move-sheet-docs" onClick={() => onDocs()}>
          {t('thread.projectDocs')}
        </Key>
      )}
      <ProjectSection heading={t('thread.runningNow')} names={namesWhere(true)} onPick={onPick} />
      <ProjectSection heading={t('thread.recentlyUsed')} names={namesWhere(false)} onPick={onPick} />
      {others.length === 0 && <p>{t('thread.noOtherProject')}</p>}
    </ChoiceSheet>
  );
}
