import * as v from 'valibot';
import { get, withQuery } from '~/core/net/call';
import { rememberSameServer } from '~/core/net/routing/threadServers';
import { flag, list, maybe, number, texts } from '~/lib/data/fields';

const related = v.object({
  /** Threads that share notes with this one, and which. */
  related: list(v.object({ session: v.string(), ...texts('title'), why: list(v.object(texts('path', 'note'))) })),
  /** Related private threads. Their titles stay on the server. */
  private: list(v.object({ session: v.string(), ...texts('project', 'cwd'), at: number, sealed: flag })),
  /** Headings that link to the thread. */
  links: list(v.object({ path: v.string(), at: maybe(v.number()), ...texts('title', 'state') })),
  /** Notes created from the thread. */
  zettels: list(v.object({ path: v.string(), ...texts('title'), draft: flag })),
});

/** The threads and notes related to a thread. */
export type RelatedThreads = v.InferOutput<typeof related>;

/** Private threads are looked for only on request. */
export async function fetchRelatedThreads(
  session: string,
  signal?: AbortSignal,
  { private: withPrivate = false }: { private?: boolean } = {},
) {
  const answer = await get(withQuery('/session/related', { session, private: withPrivate && 1 }), related, signal);
  for (const thread of [...answer.related, ...answer.private]) rememberSameServer(thread.session, session);
  return answer;
}
