import {
  fetchServerFile,
  fetchServerFileLink,
  fetchSessionFile,
  fetchSessionFileLink,
  type PathEntry,
} from '~/core/api/files/files';
import { displayUrl } from '~/core/files/safeBytes';
import { showTextFile } from '~/core/files/textFile';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { openWhenFetched } from '~/files/openWhenFetched';
import { showInViewer } from '~/files/viewer/viewerItem';
import { useAction } from '~/lib/async/useAction';
import { addressPart } from '~/lib/text';
import { type Followed, useFollow } from '~/shell/notices/useFollow';

/** The page of a document. It names the server, the current one too, because that can change while the page is open. */
export const documentPage = (path: string, server: string) =>
  `/doc?path=${addressPart(path)}&server=${addressPart(serverKeyAt(server))}`;

export const filesViewLink = (folder: string) => `/files-view?dir=${addressPart(folder)}`;

/** A link to a session's file, or without a session to a file of the server. */
export const fetchFileLink = (session: string, path: string) =>
  session ? fetchSessionFileLink(session, path) : fetchServerFileLink(path);

/**
 * Opens a file of a session, or without one of the server, by its kind. Fails with the failed request's error. It may take a
 * while, and doesn't cover what the user has gone on with.
 */
export async function openSessionPath(
  session: string,
  file: PathEntry,
  followed: Pick<Followed, 'isAwaited' | 'goTo'>,
): Promise<void> {
  const { kind, path, name, line, type } = file;
  switch (kind) {
    case 'doc':
      return followed.goTo({ path: documentPage(path, serverOf(session)) });
    case 'text':
      if (followed.isAwaited()) showTextFile({ session, path, name, line, type });
      return;
    case 'image': {
      const bytes = await (session ? fetchSessionFile(session, path) : fetchServerFile(path));
      if (followed.isAwaited()) showInViewer({ src: await displayUrl(bytes), name, revoke: true });
      return;
    }
    case 'video': {
      const video = await fetchFileLink(session, path);
      if (followed.isAwaited()) showInViewer({ src: '', name, video });
      return;
    }
    default:
      await openWhenFetched(fetchFileLink(session, path), followed.isAwaited, { name, type });
  }
}

/**
 * The state of a key that opens a file, its click handler, and why it failed. A click while it is opening does nothing, and
 * neither does an answer that comes once the key has gone.
 */
export function useOpening(open: (followed: Followed) => Promise<unknown>) {
  const follow = useFollow({ whileShown: true });
  const { busy, error, run } = useAction({ quiet: true });
  const settled = error ? 'failed' : 'idle';
  return [busy ? 'opening' : settled, () => void run('open', () => open(follow())), error?.message] as const;
}
