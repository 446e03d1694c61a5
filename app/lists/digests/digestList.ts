import type { Digest } from '~/core/api/server/alerts';
import { firstOfEach } from '~/core/sessions/reads/mergeRows';

/** So many the server sends at a time, unless it has no more. */
const pageSize = 60;

export interface DigestList {
  digests: Digest[];
  /** Where to ask for earlier ones; undefined if there are none. */
  before?: Digest['n'];
}

/** Identifies a digest of one server. */
export const digestKey = ({ n, id, changed_at }: Digest) => n ?? `${id} ${changed_at}`;

/** The list with the server's newest digests, which may have changed, in front of those that are listed already. */
export const withNewest = ({ digests, before }: DigestList, answer: Digest[]): DigestList => ({
  digests: firstOfEach([...answer, ...digests], digestKey),
  before,
});

/** The list with the server's next answer at its end. */
export function withEarlier({ digests }: DigestList, answer: Digest[]): DigestList {
  const all = firstOfEach([...digests, ...answer], digestKey);
  // A server that sends the same again has no more, or doesn't know how to.
  const mayHaveMore = answer.length >= pageSize && all.length > digests.length;
  return { digests: all, before: mayHaveMore ? all.at(-1)?.n : undefined };
}
