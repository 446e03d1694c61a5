import * as v from 'valibot';
import { harnessIds } from '~/core/model/harnesses';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { filledText, orNull, validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { storedStore, textCodec, useStore, windowStore } from '~/lib/store';
import { chatsFiltersSchema, chatsShowOptions, chatsViewFields } from '~/sessions/chats/chatsView';
import { chosenServer } from '~/sessions/chats/chosenServer';

/** What the list of threads can show, as its menu lists it. */
export const threadShowOptions = chatsShowOptions.filter((show) => show !== 'unread');
export type ThreadShow = (typeof threadShowOptions)[number];

const withoutProject = v.object({
  ...v.omit(chatsFiltersSchema, ['model', 'net']).entries,
  show: v.fallback(v.picklist(threadShowOptions), 'active'),
  /** "matrix" is the only value that lets message rooms in. */
  harness: orNull(v.picklist(harnessIds)),
  server: chatsViewFields.server,
});

export const threadFilterSchema = v.object({ ...withoutProject.entries, project: orNull(filledText) });

/** What the list of threads shows. */
export type ThreadFilter = v.InferOutput<typeof threadFilterSchema>;

const defaultThreadFilter: ThreadFilter = v.parse(threadFilterSchema, {});

export const threadSorts = ['smart', 'recent', 'project'] as const;
export type ThreadSort = (typeof threadSorts)[number];

/** How the list of threads is sorted. */
export const threadSort = windowStore<ThreadSort>(
  'mivora.chat.threadSort',
  v.picklist(threadSorts),
  'smart',
  textCodec,
);

/** The filter in force. Change it with `setThreadView`, which also remembers it for its project. */
export const threadFilter = windowStore('mivora.chat.threadFilter', threadFilterSchema, defaultThreadFilter);

const projectView = v.object({
  filter: v.fallback(withoutProject, v.parse(withoutProject, {})),
  sort: v.fallback(v.picklist(threadSorts), 'smart'),
});

/** The view last used in each project; the empty key is that of all projects. */
const projectViews = storedStore('mivora.chat.projectViews', validEntries(projectView), {});

function saveProjectView({ project, ...filter }: ThreadFilter, sort: ThreadSort): void {
  projectViews.set((views) => ({ ...views, [project ?? '']: { filter, sort } }));
}

export function setThreadView(filter: ThreadFilter, sort = threadSort.get()): void {
  threadFilter.set(filter);
  threadSort.set(sort);
  saveProjectView(filter, sort);
}

/** Switches to a project and the view last used there; a new one inherits the view in force. The server stays. */
export function chooseProject(project: string | null): void {
  const filter = threadFilter.get();
  saveProjectView(filter, threadSort.get());
  const last = own(projectViews.get(), project ?? '');
  setThreadView({ ...filter, ...last?.filter, project, server: filter.server }, last?.sort);
}

const choose = (server: string | null) => setThreadView({ ...threadFilter.get(), server });

/** The server choice that home and the list of threads share, as the props of `ServerStrip`. */
export function useServerChoice() {
  const offered = useServersInUse();
  const stored = useStore(threadFilter, ({ server }) => server);
  return { servers: offered, on: chosenServer(offered, stored), onChoose: choose };
}
