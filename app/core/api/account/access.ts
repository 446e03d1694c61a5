import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, recordAfter } from '~/core/net/call';
import { list, texts } from '~/lib/data/fields';

const people = v.object({ people: list(v.looseObject(texts('email', 'role'))) });

/** Who may sign in to the server. 403 if this device isn't allowed to see that. */
export const fetchPeopleAccess = (options?: CallOptions) => get('/settings/people', people, options);
export const savePeopleAccess = (
  change: { email: string; role: string } | { email: string; remove: true },
  options: ChangeOptions,
) =>
  recordAfter(
    post('/settings/people', change, people, options),
    (answer) => answer.people.length,
    () => fetchPeopleAccess(options),
  );

/** The URL an outside assistant uses to reach the server; the secret one includes its own credential. */
export const fetchShell = (options?: CallOptions) => get('/shell', v.object(texts('url', 'secret_url')), options);
