/*
 * Checks that fetching the private threads related to a thread also records which server has them,
 * so that a later change to one goes to that same server.
 */
import { expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a private thread that no list has is unsealed on the server that named it', async () => {
  const { sent } = await startCore(pairedWithBoth(), ({ method }) =>
    method === 'GET' ? { private: [{ session: 'hidden', sealed: true }] } : {},
  );
  const { rememberThreadServer } = await import('~/core/net/routing/threadServers');
  const { fetchRelatedThreads } = await import('./relatedThreads');
  const { setSessionSealed } = await import('./sessionMarks');
  // Only "theirs" is tied to the other server by hand. "hidden" inherits that server from the
  // answer to the fetch, so this has to come first.
  rememberThreadServer('theirs', other);
  await fetchRelatedThreads('theirs', undefined, { private: true });
  await setSessionSealed('hidden', false);
  expect(sent.map(({ to, path }) => `${to} ${path.split('?')[0]}`)).toEqual([
    `${other} /session/related`,
    `${other} /session/seal`,
  ]);
});
