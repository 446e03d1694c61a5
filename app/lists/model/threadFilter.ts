import * as v from 'valibot';
import { harnessIds } from '~/core/sessions/harnesses';
import { filledText, orNull } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { validEntries } from '~/lib/data/schema';
import { storedStore, windowStore } from '~/lib/store';
import { chatsShowOptions, chatsViewFields } from '~/sessions/chats/chatsView';
import { threadSort } from '~/sessions/chats/listChoices';
import { type ThreadSort, threadSorts } from '~/sessions/chats/listItems';

/** What the list of threads can show, as its menu lists it. */
export const threadShowOptions = chatsShowOptions.filter((show) => show !== 'unread');
export type ThreadShow = (typeof threadShowOptions)[number];

const { states, speech, older, server, tag } = chatsViewFields;

const withoutProject = v.object({
  show: v.fallback(v.picklist(threadShowOptions), 'active'),
  /** "matrix" is the only value that lets message rooms in. */
  harness: orNull(v.picklist(harnessIds)),
  states,
  speech,
  older,
  server,
  tag,
});

export const threadFilterSchema = v.object({ ...withoutProject.entries, project: orNull(filledText) });

/** What the list of threads shows. */
export type ThreadFilter = v.InferOutput<typeof threadFilterSchema>;

export const defaultThreadFilter: ThreadFilter = v.parse(threadFilterSchema, {});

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
