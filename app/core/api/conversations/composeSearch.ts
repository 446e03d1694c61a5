import * as v from 'valibot';
import { post } from '~/core/api/call';
import { texts } from '~/lib/data/fields';

/** A query that was written before, and what the user wants changed in it. */
interface SearchTry {
  q: string;
  note: string;
}

/**
 * Has the server's assistant write a search query for what the user describes. A 503 or the code "no_model" mean that
 * there is no assistant.
 */
export const composeSearch = (ask: string, tried: SearchTry[] = [], signal?: AbortSignal) =>
  post('/search/compose', { ask, tried }, v.object(texts('q', 'note')), signal);
