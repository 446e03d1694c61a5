/*
 * Draws the open header's top bar: a scrolling row with the project's group, the project, the
 * folder and the git state, beside the docs link and the user chip. The thread's page context
 * supplies the project and folder, and a folder request may turn the plain path into tappable
 * crumbs. Taps on the group or project lead to the chats list, crumbs to the files view, and the
 * git key to a sheet. While mounted, the bar also publishes its bottom edge as a floating length
 * for other keys to start under.
 */
import { FileText, GitBranch } from 'lucide-react';
import { Fragment, type ReactNode, useLayoutEffect, useRef } from 'react';
import { Link, useNavigate } from 'react-router';
import { useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { fetchFolder } from '~/core/api/files/files';
import { gitChipText, gitCounts } from '~/core/model/git/changes';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/net/pageServer';
import { targetsStore } from '~/core/sessions/cachedLists';
import { projectShortName } from '~/core/sessions/projects';
import { filesViewLink } from '~/files/chips/openSessionPath';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { showDirectionMarks } from '~/lib/text';
import { setChatsSpaces, showSpaceInChats } from '~/sessions/chats/chatsView';
import { setFloatingLength } from '~/shell/bars/floatingLengths';
import { hasScreen } from '~/shell/nav/hasScreen';
import { SectionLabel } from '~/shell/nav/sections';
import { UserChip } from '~/shell/profile/UserChip';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import './sectionBar.css';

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

/**
 * Dropping empty pieces makes leading, trailing and doubled slashes harmless: "/work/tide/" gives
 * ["work", "tide"], and "/" gives an empty list.
 */
const segmentsOf = (path: string) => path.split('/').filter(Boolean);

/** What a path adds to the project's name: the folders below the project's own, else its last folder. */
function pathBelow(path: string, names: (string | undefined)[]): string {
  const segments = segmentsOf(path);
  // The last match wins, so a parent folder of the same name doesn't count. With
  // "/work/tide/src/ui" and the name "tide", root is 2 and the result "src/ui". Without a match,
  // -1 keeps the last folder, "ui". If the path ends at the project itself, nothing is left and no
  // folder is drawn.
  const root = segments.findLastIndex((segment) => names.includes(segment));
  return segments.slice(root < 0 ? -1 : root + 1).join('/');
}

/** Where a thread works: its project's group, the project, and the folder. */
function ProjectPath({ project, path, projectTitle, folderTitle, browse, onProject, onFolder }: ProjectPathProps) {
  const t = useTranslate();
  // Falls back to an empty record while the store has no targets, so the lookups below need no
  // checks of their own.
  const groups = useStore(targetsStore, (targets) => targets?.project_groups) ?? {};
  const group = project && own(groups, project)?.group;
  const name = project && projectShortName(project, groups, t);
  const crumbs = browse?.crumbs ?? [];
  // Crumbs and plain text exclude each other. Until crumbs are loaded, or when the list is empty,
  // the text stands in for them.
  const below = crumbs.length ? '' : pathBelow(path, [project, name]);

  // Missing parts are falsy and dropped by the final `flatMap`, so the slashes drawn later fall
  // between real parts alone. Each part needs its own key, since the fragments around them reuse
  // it; crumbs get a prefix so that a folder can't clash with "group", "project" or "path".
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

/**
 * Shared by both openers, so that a single project and a group name their spaces in the same form.
 */
const spaceOf = (project: string) => `project:${project}`;

/**
 * Six tenths of the width, but at least 60: a width of 400 steps by 240, while 80 would give 48
 * and is raised to 60.
 */
const arrowStep = (width: number) => Math.max(60, 0.6 * width);

/** A row of chips that may be wider than the screen. It starts at its end, where the most specific ones are. */
const ScrollRow = ({ children }: { children: ReactNode }) => (
  <ScrollStrip startAtEnd step={arrowStep} className="section-scroll" testId="section-scroll">
    <div>{children}</div>
  </ScrollStrip>
);

function ThreadPath() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { project, cwd } = useThreadPage();
  const server = usePageServer();
  // Crumbs need the server's feature, a files screen in this app and a known folder. If one is
  // lacking, null takes the folder's place as the load key.
  const canBrowse = useFeature('files_browse') && hasScreen('/files-view') && cwd !== '';
  const folder = useLoad(canBrowse ? cwd : null, (signal) => fetchFolder({ dir: cwd }, { signal, server })).data;
  // Stays falsy while there is no folder data, which makes the path show as plain text.
  const browse = folder && {
    crumbs: folder.crumbs.map(({ path }) => path),
    open: (dir: string) => void navigate(filesViewLink(dir)),
    title: t('files.openHere'),
  };

  // Sets the chats view before navigating, and also hands the space over in the navigation state.
  const openProject = (key: string) => {
    showSpaceInChats(spaceOf(key));
    void navigate('/chats', { state: { space: spaceOf(key) } });
  };
  // The group's counterpart: the keys a and b become the spaces "project:a" and "project:b", shown
  // together.
  const openGroup = (keys: string[]) => {
    const spaces = keys.map(spaceOf);
    setChatsSpaces(spaces);
    void navigate('/chats', { state: { spaces } });
  };
  return (
    <ProjectPath
      project={project}
      path={cwd}
      projectTitle={t('thread.projectChats')}
      folderTitle={t('thread.folderChats')}
      browse={browse}
      onProject={openProject}
      onFolder={openGroup}
    />
  );
}

function GitKey() {
  const t = useTranslate();
  const { openSheet } = useThreadPage();
  const git = useLiveField('git');
  if (!git) return null;
  const detached = t('statusLine.detached');
  // The word for a detached head goes into both the visible branch and the spoken label, so the
  // two agree. Empty counts leave the branch standing alone.
  const { branch, counts } = gitCounts(git, detached);
  return (
    <button
      type="button"
      className="section-git"
      data-testid="section-git"
      title={t('thread.gitOpen')}
      aria-label={gitChipText(git, detached)}
      onClick={() => openSheet({ name: 'repo' })}
    >
      <span className="section-branch">
        <GitBranch size="1em" aria-hidden />
        <span>{showDirectionMarks(branch)}</span>
      </span>
      {counts && <b>{counts}</b>}
    </button>
  );
}

/** Publishes a bar's bottom edge, under which the corner keys start. Returns a function that removes it. */
function publishKeysDrop(bar: HTMLElement): () => void {
  // An observer reports once as soon as it starts, so the first value needs no separate call. The
  // border box is watched because a change in padding alone also moves the bottom edge. An edge at
  // 55.6 is published as 56.
  const publish = () => setFloatingLength('--thread-keys-drop', Math.round(bar.getBoundingClientRect().bottom));
  const sizes = new ResizeObserver(publish);
  sizes.observe(bar, { box: 'border-box' });
  // Stops observing before clearing the value, so no late report can bring it back.
  return () => {
    sizes.disconnect();
    setFloatingLength('--thread-keys-drop', undefined);
  };
}

/** The open header's first bar: the section, and where the thread works. `keys` are the menu spot and back key. */
export function SectionBar({ keys }: { keys: ReactNode }) {
  const t = useTranslate();
  const { project, cwd, docsLink } = useThreadPage();
  // Read here as well as in the git key, so that the strip still appears for a thread with git
  // state but neither project nor folder.
  const hasGit = useLiveField('git') !== null;
  const bar = useRef<HTMLElement>(null);
  // Runs before paint and once per mount. The returned cleanup runs when the header folds and this
  // bar goes away.
  useLayoutEffect(() => (bar.current ? publishKeysDrop(bar.current) : undefined), []);
  const docs = t('thread.projectDocs');
  return (
    <header ref={bar} className="bar section-bar" data-testid="thread-section-bar">
      {keys}
      <div className="section-place">
        <p>
          <SectionLabel section="chats" />
        </p>
        {(project || cwd || hasGit) && (
          <ScrollRow>
            <ThreadPath />
            <GitKey />
          </ScrollRow>
        )}
      </div>
      {docsLink && (
        <Link className="icon" to={docsLink} data-testid="section-docs" title={docs} aria-label={docs}>
          <FileText size="1em" aria-hidden />
        </Link>
      )}
      <UserChip compact />
    </header>
  );
}
