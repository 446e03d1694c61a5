import type { NavigateFunction } from 'react-router';
import { fetchSessionFileLink, type PathEntry } from '~/core/api/conversations/paths';
import { fetchServerFile, fetchServerFileLink, fetchSessionFile } from '~/core/api/files/files';
import { showTextFile } from '~/core/files/textFile';
import { threadServer } from '~/core/net/routing/threadServers';
import { openExternally } from '~/files/openExternally';
import { displayUrl } from '~/files/safeBytes';
import { showInViewer } from '~/files/viewer/viewerItem';
import { addressPart } from '~/lib/text';

/** The page of a document, on the server of the thread that names it. */
export function documentPage(path: string, session = ''): string {
  const server = threadServer(session);
  return `/doc?path=${addressPart(path)}${server ? `&server=${addressPart(server)}` : ''}`;
}

export const filesViewLink = (folder: string) => `/files-view?dir=${addressPart(folder)}`;

/** A link to a session's file, or without a session to a file of the server. */
export const fetchFileLink = (session: string, path: string) =>
  session ? fetchSessionFileLink(session, path) : fetchServerFileLink(path);

/** Opens a session's file by its kind. Fails with the error of the request that failed. */
export async function openSessionPath(session: string, file: PathEntry, navigate: NavigateFunction): Promise<void> {
  const { kind, path, name, line, type } = file;
  switch (kind) {
    case 'doc':
      return navigate(documentPage(path, session));
    case 'text':
      return showTextFile({ session, path, name, line, type });
    case 'image': {
      const bytes = await (session ? fetchSessionFile(session, path) : fetchServerFile(path));
      return showInViewer({ src: await displayUrl(bytes), name, revoke: true });
    }
    case 'video':
      return showInViewer({ src: '', name, video: await fetchFileLink(session, path) });
    default:
      await openExternally(await fetchFileLink(session, path), name, type);
  }
}

/** The same for a file of the server itself. */
export const openServerPath = ({ kind, path, name }: PathEntry, navigate: NavigateFunction) =>
  openSessionPath('', { kind, path, name, line: undefined, type: undefined }, navigate);
