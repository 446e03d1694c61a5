import * as v from 'valibot';
import { post } from '~/core/api/call';
import { texts } from '~/lib/data/fields';

/** An earlier query, and how the user wants it changed. */
export interface SearchTry {
  q: string;
  note: string;
}

/**
 * Asks the server's assistant to write a search query from a description. 503 or the code "no_model" means there is no
 * assistant.
 */
export const composeSearch = (ask: string, tried: SearchTry[] = [], signal?: AbortSignal) =>
  post('/search/compose', { ask, tried }, v.object(texts('q', 'note')), signal);
