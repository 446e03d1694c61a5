import * as v from 'valibot';
import { noteProjectRoots, type ProjectRoot, projectRoot } from '~/core/api/settings/presets';
import { ApiError } from '~/core/model/apiError';
import { get, post, rawAnswer, type ServerOptions, withQuery } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { list } from '~/lib/data/fields';

const path = '/projects/roots';
const answered = v.object({ roots: list(projectRoot), /** Folders that had to be made. */ made: list(v.string()) });
export type ChangedRoots = v.InferOutput<typeof answered>;

const changes = changesOver<ProjectRoot[]>();

/** An older server has none (404). */
export const fetchProjectRoots = (options: ServerOptions) =>
  changes.readOver(options.server, async () => (await get(path, answered, options)).roots);
/** The folders as they were read, or as a change has left them since. */
export const useWithRootChanges = changes.useOver;

/** `apply` makes the change in the folders if the server only acknowledges it. */
async function changeRoots(
  what: string,
  body: object,
  options: ServerOptions,
  apply = (now: ProjectRoot[]) => now,
): Promise<ChangedRoots> {
  const answer = await post(path + what, body, answered, options);
  const { roots } = answer;
  // One folder always stays, so an empty list is a bare acknowledgement.
  const isWhole = roots.length > 0;
  const change = isWhole ? () => roots : apply;
  changes.note(options.server, change);
  noteProjectRoots(options.server, change);
  return isWhole ? answer : { ...answer, roots: await fetchProjectRoots(options) };
}

/** If folders are missing, only `create` makes them. Without it, `foldersToMake` tells them from the failure. */
export const addProjectRoot = (folder: string, create: boolean, options: ServerOptions) =>
  changeRoots('', { path: folder, create: create || undefined }, options);
export const recreateProjectRoot = (folder: string, options: ServerOptions) =>
  changeRoots('/recreate', { path: folder }, options, (now) =>
    now.map((root) => (root.path === folder ? { ...root, missing: false } : root)),
  );
export const removeProjectRoot = (folder: string, options: ServerOptions) =>
  changeRoots('/remove', { path: folder }, options, (now) => now.filter((root) => root.path !== folder));
export const setDefaultProjectRoot = (folder: string, options: ServerOptions) =>
  changeRoots('/default', { path: folder }, options, (now) =>
    now.map((root) => ({ ...root, default: root.path === folder })),
  );

/** The folders that the server would have to make for a path that it has refused. */
export const foldersToMake = (error: unknown): string[] =>
  error instanceof ApiError && error.status === 404 ? v.parse(list(v.string()), error.payload.would_create) : [];

export const fetchProjectList = (signal?: AbortSignal) =>
  get('/project/list', v.object({ projects: list(v.unknown()) }), signal);

/** A project's folder and repository status. */
export const fetchProjectInfo = (project: string, signal?: AbortSignal) =>
  get(withQuery('/project/info', { project }), rawAnswer, signal);

/** The repository of a project on its forge, with what is open there. */
export const fetchProjectForge = (project: string, signal?: AbortSignal) =>
  get(withQuery('/project/forge', { project }), rawAnswer, signal);
