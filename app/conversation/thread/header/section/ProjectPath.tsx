import { Fragment } from 'react';
import { targetsStore } from '~/core/cache/lists';
import { projectShortName } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { showDirectionMarks } from '~/lib/text';

interface ProjectPathProps {
  project: string | undefined;
  /** The working folder; may be empty. */
  path: string;
  projectTitle: string;
  folderTitle: string;
  /** Shows the path as crumbs that open their folders. */
  browse?: { crumbs: string[]; open: (folder: string) => void; title: string };
  onProject: (project: string) => void;
  /** A tap on the project's group, with the keys of all its projects. */
  onFolder: (projects: string[]) => void;
}

const segmentsOf = (path: string) => path.split('/').filter(Boolean);

/** What a path adds to the project's name: the folders below the project's own, else its last folder. */
function pathBelow(path: string, names: (string | undefined)[]): string {
  const segments = segmentsOf(path);
  const root = segments.findLastIndex((segment) => names.includes(segment));
  return segments.slice(root < 0 ? -1 : root + 1).join('/');
}

/** Where a thread works: its project's group, the project, and the folder. */
export function ProjectPath({
  project,
  path,
  projectTitle,
  folderTitle,
  browse,
  onProject,
  onFolder,
}: ProjectPathProps) {
  const t = useTranslate();
  const groups = useStore(targetsStore, (targets) => targets?.project_groups) ?? {};
  const group = project && own(groups, project)?.group;
  const name = project && projectShortName(project, groups, t);
  const crumbs = browse?.crumbs ?? [];
  const below = crumbs.length ? '' : pathBelow(path, [project, name]);

  const parts = [
    group && (
      <button
        key="group"
        type="button"
        title={folderTitle}
        onClick={() => onFolder(Object.keys(groups).filter((key) => groups[key]?.group === group))}
      >
        {group}
      </button>
    ),
    project && (
      <button
        key="project"
        type="button"
        className="project-name"
        aria-current="location"
        title={projectTitle}
        onClick={() => onProject(project)}
      >
        {name}
      </button>
    ),
    below && (
      <span key="path" title={showDirectionMarks(path)}>
        {showDirectionMarks(below)}
      </span>
    ),
    ...crumbs.map((folder) => (
      <button key={`crumb:${folder}`} type="button" title={browse?.title} onClick={() => browse?.open(folder)}>
        {segmentsOf(folder).at(-1) ?? '/'}
      </button>
    )),
  ].flatMap((part) => part || []);
  if (!parts.length) return null;
  return (
    <span className="project-path" data-testid="section-project">
      {parts.map((part, index) => (
        <Fragment key={part.key}>
          {index > 0 && <span aria-hidden>/</span>}
          {part}
        </Fragment>
      ))}
    </span>
  );
}
