import type { ProjectRoot } from '~/core/api/settings/presets';
import type { NewChatForm, NewChatOptions } from '~/core/model/newChatChoices';
import { baseName } from '~/core/model/sharedFiles';
import { deepestFolder, isProjectName } from '~/core/sessions/newChat';
import { projectLabel } from '~/core/sessions/projects';
import type { WorkFolder } from '~/core/sessions/reads/listAnswers';
import type { TextKey, Translate } from '~/i18n/runtime';

/** What the user has entered about where the chat runs. */
export type PlaceForm = Pick<
  NewChatForm,
  'mode' | 'folder' | 'projectName' | 'repo' | 'agentsMd' | 'root' | 'source' | 'branch'
>;

export const emptyPlaceForm: PlaceForm = {
  mode: 'none',
  folder: undefined,
  projectName: '',
  repo: '',
  agentsMd: 'starter',
  root: '',
  source: '',
  branch: '',
};

/** The places, with a folder from a link added if it is not among them. */
export const placesWith = (places: WorkFolder[], cwd: string): WorkFolder[] =>
  !cwd || places.some(({ path }) => path === cwd) ? places : [...places, { name: baseName(cwd), path: cwd, mail: 0 }];

export interface PlaceOffers {
  places: WorkFolder[];
  /** The server has said which places it has. */
  arePlacesKnown?: boolean;
  roots: ProjectRoot[];
  /** The folder of the page that the user came from. */
  contextFolder: string;
}

/** The place as it counts: trimmed, with the defaults filled in. `problem` says why no chat can start there yet. */
export function resolvePlace(form: PlaceForm, { places, arePlacesKnown, roots, contextFolder }: PlaceOffers) {
  const { mode, source } = form;
  const paths = places.map(({ path }) => path);
  const folder = form.folder ?? deepestFolder(paths, contextFolder) ?? '';
  const nameOf = (path: string) => places.find((place) => place.path === path)?.name ?? baseName(path);
  const projectName = form.projectName.trim();
  const branch = form.branch.trim();
  const repo = form.repo.trim();
  const presentRoots = roots.filter(({ missing }) => !missing);
  const root =
    presentRoots.find(({ path }) => path === form.root) ?? presentRoots.find((one) => one.default) ?? presentRoots[0];
  const lacksRoot = roots.length > 0 && !root;

  let problem: TextKey | undefined;
  if (mode === 'project' && !isProjectName(projectName)) problem = 'newChat.needProjectName';
  else if (mode === 'project' && lacksRoot) problem = 'newChat.noProjectFolder';
  else if (mode === 'worktree' && !(source && branch)) problem = 'newChat.needBranch';
  const chosenPath = { none: folder, project: '', worktree: source }[mode];
  if (arePlacesKnown && chosenPath && !paths.includes(chosenPath)) problem = 'newChat.placeGone';

  const name = mode === 'project' ? projectName : nameOf(mode === 'worktree' ? source : folder);
  const agentsMd = form.agentsMd === 'draft' && !repo ? 'starter' : form.agentsMd;
  /** The existing folder that the chat runs in. */
  const cwd = mode === 'none' ? folder : '';
  const newFolder = root ? `${root.path}/${projectName}` : '';
  /** By which the server chooses the agent. It treats a worktree like the folder that it is made from. */
  const agentFolder = { none: folder, project: newFolder, worktree: source }[mode];
  return {
    mode,
    name,
    folder,
    cwd,
    agentFolder,
    repo,
    agentsMd,
    presentRoots,
    root,
    lacksRoot,
    source,
    branch,
    problem,
  };
}

export type ChosenPlace = ReturnType<typeof resolvePlace>;

/** What the place is called on the screen; empty for the default place. */
export function placeLabel(t: Translate, { mode, name, branch }: ChosenPlace): string {
  if (mode === 'project') return name ? t('newChat.newSuffix', { name }) : t('newChat.newProject');
  const label = projectLabel(name, undefined, t);
  return mode === 'worktree' ? `${label} ⎇ ${branch || '…'}` : label;
}

/** The first chat of such a project writes its AGENTS.md, and needs no message. */
export const draftsAgentsMd = ({ mode, agentsMd }: ChosenPlace) => mode === 'project' && agentsMd === 'draft';

/** The place's part of a new chat's options. */
export function placeOptions(place: ChosenPlace, preset: string): NewChatOptions {
  const { mode, name, cwd, root, repo, agentsMd, source, branch } = place;
  if (mode === 'none') return { cwd: cwd || undefined };
  if (mode === 'worktree') return { worktree: { from: source, branch } };
  return {
    new_project: name,
    root: root?.path,
    repo: repo || undefined,
    agents_md: agentsMd === 'draft' ? agentsMd : agentsMd === 'starter',
    preset: preset || undefined,
  };
}
