import { newChatPath } from '~/core/net/links/newChatPath';
import { isSameServer } from '~/core/net/routing/byServer';
import type { ServerInUse } from '~/core/servers/pairings';
import { projectFolderFor } from '~/core/sessions/projectLists';
import { projectOf } from '~/core/sessions/projects';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { Marked } from '~/core/sessions/reads/mergeRows';
import { sameServerAs } from '~/sessions/chats/chosenServer';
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
  /** The address of its server, unless any would do: another one may be current when the user goes there. */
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
  const isOn = (one = current) => {
    const isSame = sameServerAs(one?.base ?? '');
    return ({ server = current }: Marked) => isSame(server?.base ?? '');
  };

  const threads = project ? sessions.filter((row) => projectOf(row) === project) : [];
  const entries = [...threads, ...places.filter(({ name }) => name === project)];
  const server =
    servers.find(({ base }) => view.server && isSameServer(base, view.server)) ??
    servers.find((one) => entries.some(isOn(one))) ??
    current;
  const folder = projectFolderFor(threads.filter(isOn(server)), places.filter(isOn(server)), project);
  const isNamed = server !== current || (folder && servers.length > 1);
  const base = isNamed ? server?.base : undefined;
  const path = newChatPath({ cwd: folder, server: base, tags: chosen.tags.join(',') || undefined });
  return { project, folder, server: base, path };
}
