import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { flags, text, texts } from '~/lib/data/fields';

const news = v.object({
  /** `relay`: what the user answers there is passed on to the makers. */
  ...flags('enabled', 'relay'),
  /** The conversation that tells what is new. */
  session: text,
});

export const fetchNews = () => get('/news', news);

/** Has the server open a conversation about what is new. */
export const openNewsThread = (entries: unknown[], intro = false) =>
  post('/news', { entries, intro }, v.object(texts('session', 'title')));
