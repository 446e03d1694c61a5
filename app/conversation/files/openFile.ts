import { fetchSessionFileLink, type PathEntry } from '~/core/api/paths';
import { showTextFile } from '~/core/files/textFile';
import { openFileNative } from '~/core/native/openFile';

/** Leaves a file to the phone's own apps, or to a new window. */
export async function openExternally(url: string, name: string, type?: string): Promise<void> {
  if (!(await openFileNative(url, name, type))) window.open(url, '_blank', 'noopener,noreferrer');
}

/** Opens a file of a conversation. Fails with the error of the request that failed. */
export async function openSessionPath(session: string, { kind, path, name, line, type }: PathEntry): Promise<void> {
  if (kind === 'text') showTextFile({ session, path, name, line, type });
  else await openExternally(await fetchSessionFileLink(session, path), name, type);
}
