import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { flags, text, texts } from '~/lib/data/fields';

const news = v.object({
  /** `relay`: the user's replies there are passed on to the developers. */
  ...flags('enabled', 'relay'),
  /** The conversation with the release notes. */
  session: text,
});

export const fetchNews = () => get('/news', news);

/** Asks the server to open a conversation with the release notes. */
export const openNewsThread = (entries: unknown[], intro = false) =>
  post('/news', { entries, intro }, v.object(texts('session', 'title')));
