/*
 * Builds two foldable lists for the menu from one answer: recent projects, and the workspaces of
 * agents. The workspaces are worked out first, because their projects are then kept out of the
 * recent ones. A list without entries is left out together with its heading.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import { useTranslate } from '~/i18n/runtime';
import { hasScreen } from '~/shell/nav/hasScreen';
import { type FoldablePart, FoldKey, useMenuPart } from '~/shell/nav/menu/menuParts';
import type { MenuPartProps } from '~/shell/nav/menu/SectionMenu';
import { agentWorkspaces } from './agentWorkspaces';
import { recentProjects } from './recentProjects';

/**
 * The most projects listed; the link to all of them is not counted.
 */
const shownProjects = 15;

interface FoldedListProps {
  part: FoldablePart;
  name: string;
  children: ReactNode;
}

/**
 * While folded, the children are not rendered at all; the heading and its key stay.
 */
function FoldedList({ part, name, children }: FoldedListProps) {
  const [unfolded, toggle] = useMenuPart(part);
  return (
    <section>
      <div className="menu-row">
        <h2>{name}</h2>
        <FoldKey name={name} unfolded={unfolded} onToggle={toggle} />
      </div>
      {unfolded && <ul className="menu-list">{children}</ul>}
    </section>
  );
}

interface ProjectsPartProps extends MenuPartProps {
  /**
   * Without a list there are no sessions and no workspaces, so neither part shows.
   */
  list?: TargetsList;
}

/** The menu's recent projects and agent workspaces. */
export function ProjectsPart({ list, navigation, leave }: ProjectsPartProps) {
  const t = useTranslate();
  const workspaces = agentWorkspaces(list);
  // Excluding these keeps a project from standing in both lists.
  const own = new Set(workspaces.map(({ project }) => project));
  const projects = recentProjects(list?.sessions ?? [], shownProjects, own, list?.project_checkouts);
  // The project is both the React key and the target. Only the text differs: projects show the
  // project itself, agents their workspace name.
  const row = (project: string, name: string) => (
    <li key={project}>
      <button type="button" className="menu-chat" onClick={() => navigation.toProject(project)}>
        {name}
      </button>
    </li>
  );
  return (
    <>
      {projects.length > 0 && (
        <FoldedList part="projects" name={t('nav.projects')}>
          {projects.map((project) => row(project, project))}
          {hasScreen('/project') && (
            <li>
              <Link className="menu-chat all-chats" to="/project" onClick={leave}>
                {t('nav.allProjects')}
              </Link>
            </li>
          )}
        </FoldedList>
      )}
      {workspaces.length > 0 && (
        <FoldedList part="agents" name={t('nav.agents')}>
          {workspaces.map(({ project, name }) => row(project, name))}
        </FoldedList>
      )}
    </>
  );
}
