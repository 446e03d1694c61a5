import { type OrgConfig, type OrgStates, orgConfig } from './orgConfig';

/** A file's own states, else the default ones. */
const orgStatesFor = (config: OrgConfig, path: string): OrgStates => config.fileStates.get(path) ?? config.states;

const stateSets = (config: OrgConfig) => [config.states, ...config.fileStates.values()];

/** Every state that counts as done in some file. */
const orgDoneStates = (config: OrgConfig) => new Set(stateSets(config).flatMap(({ done }) => done));

/** Every state of every file, open or done. */
export const allOrgStates = (config = orgConfig()) =>
  new Set(stateSets(config).flatMap(({ open, done }) => [...open, ...done]));

/** Whether an item is an open task in a file that this client may change. */
export const canMarkDone = (config: OrgConfig, { state, path }: { state?: string; path: string }): boolean =>
  !!state && !orgDoneStates(config).has(state) && config.editable.has(path);

/** The state to write when an item of a file is marked done. */
export function doneStateFor(config: OrgConfig, path: string): string {
  const { done } = orgStatesFor(config, path);
  return done.includes('DONE') ? 'DONE' : (done[0] ?? 'DONE');
}
