import { fetchOrgConfig, type OrgSetup } from '~/core/api/organiser/org';
import { byServer } from '~/core/net/routing/byServer';
import { mergedStore } from '~/core/servers/serverStore';
import { sharedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';

/** The todo states that count as open and as done. */
interface OrgStates {
  open: string[];
  done: string[];
}

/** How the user's notes and tasks are set up on the server. */
export interface OrgConfig {
  profile: string | null;
  captureFile: string;
  states: OrgStates;
  refileTargets: OrgSetup['refile_targets'];
  captureKinds: OrgSetup['capture_kinds'];
  /** The lists that the server names, besides the agenda and the inbox. That of a file has its path. */
  views: { name: string; label: string; path: string }[];
  /** The files that have states of their own. */
  fileStates: ReadonlyMap<string, OrgStates>;
  /** The files that this client may change. */
  editable: ReadonlySet<string>;
}

const inbox = 'inbox.org';

const defaultTargets = [
  { name: 'next', label: 'Next actions', path: 'next-actions.org', needs_date: false },
  { name: 'waiting', label: 'Waiting for', path: 'waiting-for.org', needs_date: false },
  { name: 'tickler', label: 'Tickler', path: 'tickler.org', needs_date: true },
  { name: 'someday', label: 'Someday', path: 'someday.org', needs_date: false },
  { name: 'projects', label: 'Projects', path: 'projects.org', needs_date: false },
  { name: 'inbox', label: 'Inbox', path: inbox, needs_date: false },
];

/** What holds until the server has answered. */
export const defaultOrgConfig: OrgConfig = {
  profile: 'paragtd',
  captureFile: inbox,
  states: { open: ['TODO', 'NEXT', 'WAITING', 'SOMEDAY'], done: ['DONE', 'CANCELLED', 'CANCELED'] },
  refileTargets: defaultTargets,
  captureKinds: [],
  views: [],
  fileStates: new Map(),
  editable: new Set([...defaultTargets.map(({ path }) => path), 'areas.org', 'routines.org']),
};

function configFrom(setup: OrgSetup): OrgConfig {
  if (!setup.states) return defaultOrgConfig;
  const captureFile = setup.capture_file || inbox;
  const files = setup.views.filter(({ kind, path }) => kind === 'file' && path);
  return {
    profile: setup.profile,
    captureFile,
    states: setup.states,
    refileTargets: setup.refile_targets,
    captureKinds: setup.capture_kinds,
    views: setup.views.filter(({ name, label }) => name && label && name !== 'agenda' && name !== 'inbox'),
    fileStates: new Map(files.flatMap(({ path, states }) => (states ? [[path, states]] : []))),
    editable: new Set([...files.map(({ path }) => path), captureFile]),
  };
}

const configs = byServer<OrgConfig | null>(mergedStore({}), null);

/** The configuration of a server. */
export const orgConfig = (server: string) => configs.get(server) ?? defaultOrgConfig;

/** Keeps the configuration that a server has answered with. */
export function setOrgConfig(server: string, setup: OrgSetup): OrgConfig {
  configs.set(server, configFrom(setup));
  return orgConfig(server);
}

const loadOrgConfig = sharedByKey(async (server) => void setOrgConfig(server, await fetchOrgConfig({ server })));

/** A server's configuration, fetched when it is first needed. Without a server there is none to fetch yet. */
export function useOrgConfig(server: string | null): OrgConfig {
  const config = configs.useValue(server ?? '');
  useLoad(config ? null : server, () => loadOrgConfig(server ?? ''));
  return config ?? defaultOrgConfig;
}

/** A file's own states, else the default ones. */
export const orgStatesFor = (config: OrgConfig, path: string): OrgStates =>
  config.fileStates.get(path) ?? config.states;

const stateSets = (config: OrgConfig) => [config.states, ...config.fileStates.values()];

/** Every state that counts as done in some file. */
export const orgDoneStates = (config: OrgConfig) => new Set(stateSets(config).flatMap(({ done }) => done));

/** Every state of every file, open or done. */
export const allOrgStates = (config: OrgConfig) =>
  new Set(stateSets(config).flatMap(({ open, done }) => [...open, ...done]));

/** Whether an item is an open task in a file that this client may change. */
export const canMarkDone = (config: OrgConfig, { state, path }: { state?: string; path: string }): boolean =>
  !!state && !orgDoneStates(config).has(state) && config.editable.has(path);

/** The state to write when an item of a file is marked done. */
export function doneStateFor(config: OrgConfig, path: string): string {
  const { done } = orgStatesFor(config, path);
  return done.includes('DONE') ? 'DONE' : (done[0] ?? 'DONE');
}
