import { statusOf } from '~/core/model/apiError';
import { siteHost } from '~/core/native/sites/readIt';
import { type TextKey, translate } from '~/i18n/runtime';

interface Source {
  text: string;
  title: string;
  /** The text is the address of a page. */
  isLink: boolean;
  /** When the phone loads that page itself: at once, if the server can't, or never. */
  onPhone: 'first' | 'second' | 'never';
}

interface Calls {
  readText(text: string, title: string): Promise<{ doc: string }>;
  readPage(page: unknown): Promise<{ doc: string }>;
  /** Has the phone load a page, with the sign-ins that it has. */
  loadPage(link: string): Promise<unknown>;
  say(status: TextKey): void;
}

/** The site shows the page only to people who are signed in. */
export class NeedsSignIn extends Error {}

const wantsSignIn = 422;
const notFetched = 502;

/** Has a server make a document of what was shared, and returns the path of that. */
export async function makeDocument(source: Source, { readText, readPage, loadPage, say }: Calls): Promise<string> {
  const { text, title, isLink, onPhone } = source;
  if (onPhone !== 'first') {
    say(isLink ? 'share.fetchingPage' : 'share.preparingReading');
    try {
      return (await readText(text, title)).doc;
    } catch (error) {
      if (onPhone === 'never' || ![wantsSignIn, notFetched].includes(statusOf(error) ?? 0)) throw error;
    }
  }
  say('share.readingOnPhone');
  const page = await loadPage(text);
  say('share.preparingReading');
  try {
    return (await readPage(page)).doc;
  } catch (error) {
    if (statusOf(error) !== wantsSignIn) throw error;
    throw new NeedsSignIn(translate('share.needsSignIn', { site: siteHost(text) }));
  }
}
