import * as v from 'valibot';
import { sendFile } from '~/core/api/raw';
import { refusal } from '~/core/model/apiError';
import { type ChangeOptions, get, post, slow, withQuery } from '~/core/net/call';
import { readAnswer } from '~/core/net/request';
import { id, list, maybe, text, validEntries } from '~/lib/data/fields';

/** How many of each kind came in. */
const counts = v.looseObject({ imported: validEntries(v.number()) });

/** Reads contacts from a file that another service has exported. An older server takes none (404). */
export async function importContacts(file: File, server: string) {
  const name = file.name || 'export.zip';
  const type = /\.json$/i.test(name) ? 'application/json' : 'application/zip';
  const response = await sendFile(withQuery('/contacts/import', { name }), file, { type, server });
  const answer = await readAnswer(response);
  const read = v.safeParse(counts, answer);
  if (response.ok && answer.ok !== false && read.success) return read.output;
  throw refusal(response, answer);
}

const google = v.object({
  google: maybe(v.looseObject({ accounts: list(v.looseObject({ id, email: text })) })),
});

/** The address books that the server reads; 404 where it cannot. */
export const fetchGoogleContacts = (signal?: AbortSignal) => get('/contacts/google', google, signal);

/** Begins a sign-in that ends at a port of this device. */
export const startGoogleContactsLogin = (port: number, options: ChangeOptions) =>
  post('/contacts/google/login', { port }, v.object({ state: text, url: text }), options);

/** Hands over the address at which the sign-in ended. */
export const finishGoogleContactsLogin = (state: string, extra: { url?: string }, options: ChangeOptions) =>
  post('/contacts/google/finish', { state, ...extra }, google, { ...slow, ...options });

export const signOutGoogleContacts = (account: string | undefined, options: ChangeOptions) =>
  post('/contacts/google/signout', { account }, google, options);
