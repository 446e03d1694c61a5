import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { type CallOptions, get, type ServerOptions } from '~/core/net/call';
import { filledText, list, maybe, texts } from '~/lib/data/fields';

const person = v.object({
  email: filledText,
  /** `source`: where the entry was changed last, such as "web". */
  ...texts('role', 'source'),
  /** The ids of the services that they may use. Not every server tells them. */
  services: maybe(v.array(v.string())),
});

/** Somebody who may sign in to the server. */
export type PersonAccess = v.InferOutput<typeof person>;

const access = serverRecord('/settings/people', v.object({ people: list(person) }), ['people']);

/** Who may sign in to the server. 403 if this device isn't allowed to see that. */
export const fetchPeopleAccess = access.fetch;
/** The people as they were read, with what was changed here since. */
export const useWithAccessChanges = access.useOver;

export type AccessChange = { email: string; role: string } | { email: string; remove: true };

/** Lets somebody in, changes their role, or takes them off the list. */
export function savePeopleAccess(change: AccessChange, options: ServerOptions) {
  const email = change.email.toLowerCase();
  const isTheirs = (entry: PersonAccess) => entry.email.toLowerCase() === email;
  return access.change(
    change,
    ({ people }, told) => {
      if ('remove' in change) return { people: people.filter((entry) => !isTheirs(entry)) };
      const at = people.findIndex(isTheirs);
      const changed = told.people?.find(isTheirs) ?? { source: '', services: undefined, ...people[at], ...change };
      return { people: at < 0 ? [...people, changed] : people.with(at, changed) };
    },
    options,
  );
}

/** The URL an outside assistant uses to reach the server; the secret one includes its own credential. */
export const fetchShell = (options?: CallOptions) => get('/shell', v.object(texts('url', 'secret_url')), options);
