import { isUploading } from '~/core/api/files/uploads';
import { isMicOpen } from '~/core/native/micOpen';
import { typedWords } from '~/shell/overlay/uncoverPage';

const startFiles = (page: Document) =>
  [...page.querySelectorAll('script[type="module"][src]')].map((script) => script.getAttribute('src'));

/**
 * Whether the app has been updated since this page was loaded. The files that this one still needs may be gone. Fails if
 * the site doesn't answer with the app.
 */
export async function isOutdated(): Promise<boolean> {
  const answer = await fetch('/', { cache: 'reload' });
  const known = startFiles(document);
  const newest = startFiles(new DOMParser().parseFromString(await answer.text(), 'text/html'));
  if (!answer.ok || newest.length === 0) throw new Error(`No app at this address: ${answer.status}`);
  return newest.some((file) => !known.includes(file));
}

/** What is stored survives a reload. A file on its way, an open microphone and what was typed into a sheet don't. */
export const canReloadUnasked = () => !isUploading() && !isMicOpen() && typedWords().length === 0;
