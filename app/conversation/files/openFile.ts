import type { NavigateFunction } from 'react-router';
import { fetchSessionFileLink, type PathEntry } from '~/core/api/conversations/paths';
import { showTextFile } from '~/core/files/textFile';
import { openFileNative } from '~/core/native/openFile';

/** Leaves a file to the phone's own apps, or to a new window. */
export async function openExternally(url: string, name: string, type?: string): Promise<void> {
  if (!(await openFileNative(url, name, type))) window.open(url, '_blank', 'noopener,noreferrer');
}

export const documentPage = (path: string) => `/doc?path=${encodeURIComponent(path)}`;

/** Opens a file of a conversation by its kind. Fails with the error of the request that failed. */
export async function openSessionPath(session: string, file: PathEntry, navigate: NavigateFunction): Promise<void> {
  const { kind, path, name, line, type } = file;
  if (kind === 'doc') await navigate(documentPage(path));
  else if (kind === 'text') showTextFile({ session, path, name, line, type });
  else await openExternally(await fetchSessionFileLink(session, path), name, type);
}
