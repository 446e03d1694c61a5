import type { NavigateFunction } from 'react-router';
import { fetchSessionFileLink, type PathEntry } from '~/core/api/conversations/paths';
import { showTextFile } from '~/core/files/textFile';
import { openFile } from '~/core/native/openFile';
import { addressPart } from '~/lib/text';

export const documentPage = (path: string) => `/doc?path=${addressPart(path)}`;

/** Opens a file of a conversation by its kind. Fails with the error of the request that failed. */
export async function openSessionPath(session: string, file: PathEntry, navigate: NavigateFunction): Promise<void> {
  const { kind, path, name, line, type } = file;
  if (kind === 'doc') await navigate(documentPage(path));
  else if (kind === 'text') showTextFile({ session, path, name, line, type });
  else await openFile(await fetchSessionFileLink(session, path), name, type);
}
