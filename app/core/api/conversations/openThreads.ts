import * as v from 'valibot';
import { type CallOptions, encoded, get, post, rawAnswer } from '~/core/net/call';
import { given, list, number, record, text } from '~/lib/data/fields';

const openThreads = v.object({
  threads: record(v.object({ streams: number, devices: list(v.string()), title: text })),
  pocketed: record(given),
  titles: record(v.string()),
});

/** Which threads of a server are open on a screen somewhere. */
export const fetchOpenThreads = (options?: CallOptions) => get('/threads/open', openThreads, options);

/** Closes a thread on every screen that shows it. */
export const closeThreadEverywhere = (session: string) =>
  post(encoded`/threads/${session}/close`, {}, rawAnswer, { session });
