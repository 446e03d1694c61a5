import { phoneBridgesBase } from '~/core/net/request';
import { projectFolderFor, projectOf } from '~/core/sessions/projects';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { addressPart } from '~/lib/text';
import { listedSpaces, spacesForNewChat } from '~/sessions/spaces/spaces';
import type { ListView } from './listView';

export interface NewChatTarget {
  /** The one project that the view is narrowed to. */
  project?: string;
  folder?: string;
  /** Where the new-chat key leads. */
  path: string;
}

function onlyServerOf(rows: SessionRow[], project?: string): string | undefined {
  if (!project) return undefined;
  const bases = new Set(rows.filter((row) => projectOf(row) === project).map(({ server }) => server?.base));
  return bases.size === 1 ? [...bases][0] : undefined;
}

/** Where a chat starts that the user begins from a list: in the folder, on the server and with the tags in view. */
export function newChatTarget(
  view: Pick<ListView, 'project' | 'spaces' | 'server'>,
  { sessions, places, spaces }: Pick<TargetsList, 'sessions' | 'places' | 'spaces'>,
  currentServer: string,
): NewChatTarget {
  const chosen = spacesForNewChat(view.spaces, listedSpaces(spaces));
  const project = view.project ?? chosen.project;
  const folder = projectFolderFor(sessions, places, project);
  const server = [view.server, onlyServerOf(sessions, project)].find(
    (base) => base && base !== phoneBridgesBase && base !== currentServer,
  );
  const query = Object.entries({ cwd: folder, server, tags: chosen.tags.join(',') })
    .flatMap(([name, value]) => (value ? `${name}=${addressPart(value)}` : []))
    .join('&');
  return { project, folder, path: query ? `/new?${query}` : '/new' };
}
