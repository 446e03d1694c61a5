import { withQuery } from '~/core/api/call';
import type { ServerInUse } from '~/core/pairing/pairings';
import { projectFolderFor, projectOf } from '~/core/sessions/projects';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { Marked } from '~/core/sessions/reads/mergeRows';
import { spacesForNewChat } from './spaces';

/** What a list of conversations is narrowed to. */
interface NarrowedView {
  project?: string | null;
  spaces: string[];
  server: string | null;
}

export interface NewChatTarget {
  /** The one project that the view is narrowed to. */
  project?: string;
  folder?: string;
  /** The address of its server, if that is not the current one. */
  server?: string;
  /** Where the new-chat key leads. */
  path: string;
}

/**
 * Where a chat starts that the user begins from a list: on the server, in the folder and with the tags in view. A project
 * of several servers starts on the first of them, which is the current one if that has it.
 */
export function newChatTarget(
  view: NarrowedView,
  { sessions, places, spaces }: Pick<TargetsList, 'sessions' | 'places' | 'spaces'>,
  servers: ServerInUse[],
): NewChatTarget {
  const chosen = spacesForNewChat(view.spaces, spaces);
  const project = view.project ?? chosen.project;
  const current = servers.find((server) => server.current);
  const baseOf = ({ server = current }: Marked) => server?.base;

  const threads = project ? sessions.filter((row) => projectOf(row) === project) : [];
  const holders = new Set([...threads, ...places.filter(({ name }) => name === project)].map(baseOf));
  const server =
    servers.find(({ base }) => base === view.server) ?? servers.find(({ base }) => holders.has(base)) ?? current;
  const isThere = (entry: Marked) => baseOf(entry) === server?.base;
  const folder = projectFolderFor(threads.filter(isThere), places.filter(isThere), project);
  const other = server === current ? undefined : server?.base;
  const path = withQuery('/new', { cwd: folder, server: other, tags: chosen.tags.join(',') || undefined });
  return { project, folder, server: other, path };
}
