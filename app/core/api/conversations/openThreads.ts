import * as v from 'valibot';
import { encoded, get, post } from '~/core/api/call';
import { given, list, number, record, text } from '~/lib/data/fields';

const openThreads = v.object({
  threads: record(v.object({ streams: number, devices: list(v.string()), title: text })),
  pocketed: record(given),
  titles: record(v.string()),
});

/** Which threads are open on a screen somewhere. */
export const fetchOpenThreads = (signal?: AbortSignal) => get('/threads/open', openThreads, signal);

/** Closes a thread on every screen that shows it. */
export const closeThreadEverywhere = (session: string) => post(encoded`/threads/${session}/close`, {});
