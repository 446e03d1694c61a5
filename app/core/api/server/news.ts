import * as v from 'valibot';
import { type CallOptions, get, post } from '~/core/net/call';
import { flags, text, texts } from '~/lib/data/fields';

/** One release note. */
export interface NewsEntry {
  /** Begins with the day of the change, as YYYY-MM-DD. */
  id: string;
  /** Its sentences, in English. */
  items: string[];
  /** The conversation in which the change was asked for. */
  from?: string;
}

const news = v.object({
  /** `relay`: the user's replies there are passed on to the developers. */
  ...flags('enabled', 'relay'),
  /** The conversation with the release notes. */
  session: text,
});

export const fetchNews = (options?: CallOptions) => get('/news', news, options);

/** Asks the server to open a conversation with the release notes. */
export const openNewsThread = (entries: readonly NewsEntry[], intro: boolean, server: string) =>
  post('/news', { entries, intro }, v.object(texts('session', 'title')), { server });
