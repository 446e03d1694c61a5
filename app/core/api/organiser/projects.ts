import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, recordAfter, withQuery } from '~/core/net/call';
import { flags, list, text } from '~/lib/data/fields';

export const projectRoot = v.object({ path: v.string(), label: text, ...flags('default', 'missing') });

/** A folder in which new projects are made. */
export type ProjectRoot = v.InferOutput<typeof projectRoot>;

const path = '/projects/roots';
const roots = v.object({ roots: list(projectRoot), /** Folders that had to be made. */ made: list(v.string()) });

/** An older server has none (404). */
export const fetchProjectRoots = (options?: CallOptions) => get(path, roots, options);

const changeRoots = (what: string, body: object, options: ChangeOptions) =>
  recordAfter(
    post(path + what, body, roots, options),
    (answer) => answer.roots.length,
    () => fetchProjectRoots(options),
  );

/** A 404 whose payload has `would_create` names the folders that are missing; `create` makes them. */
export const addProjectRoot = (folder: string, create: boolean, options: ChangeOptions) =>
  changeRoots('', { path: folder, create: create || undefined }, options);
export const recreateProjectRoot = (folder: string, options: ChangeOptions) =>
  changeRoots('/recreate', { path: folder }, options);
export const removeProjectRoot = (folder: string, options: ChangeOptions) =>
  changeRoots('/remove', { path: folder }, options);
export const setDefaultProjectRoot = (folder: string, options: ChangeOptions) =>
  changeRoots('/default', { path: folder }, options);

export const fetchProjectList = (signal?: AbortSignal) =>
  get('/project/list', v.object({ projects: list(v.unknown()) }), signal);

/** A project's folder and repository status. */
export const fetchProjectInfo = (project: string, signal?: AbortSignal) =>
  get(withQuery('/project/info', { project }), rawAnswer, signal);

/** The repository of a project on its forge, with what is open there. */
export const fetchProjectForge = (project: string, signal?: AbortSignal) =>
  get(withQuery('/project/forge', { project }), rawAnswer, signal);
