/*
 * Runs tag changes and their Undo against a fake server whose answers can differ from the rows
 * passed in. `run` and `undo` must start from the server's tags, not the row's, and must count
 * changes saved moments ago that its lists lack.
 */
import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('tags are saved on top of what the thread has by now, and Undo takes back only what was changed', async () => {
  const tags: Record<string, string[]> = { a: ['work', 'byAgent'], old: ['sea'] };
  const { sent } = await startCore(pairedWithBoth(), ({ path, body }) => {
    if (path === '/session/tags') {
      const { session, tags: next } = body as { session: string; tags: string[] };
      tags[session] = next;
      return { tags: next };
    }
    // `old` is in the full history only, so finding it takes a second read.
    const listed = path === '/targets?history=all' ? ['a', 'old'] : ['a'];
    return { sessions: listed.map((session) => ({ session, title: session, tags: tags[session] })) };
  });
  const { changeTags } = await import('./changeTags');
  const { run, undo } = changeTags({ chat: { add: ['sea'], remove: ['work'] } });
  // As the list had them a minute ago.
  const rows = [
    { session: 'a', title: 'a', tags: ['work'] },
    { session: 'old', title: 'old', tags: ['work'] },
  ];
  for (const row of rows) expect(await run(row)).toMatchObject({ ok: true });
  // `a` loses `work` and gets `sea` after `byAgent`. `old` has `sea` already, so nothing is sent
  // and no Undo is kept for it.
  expect(tags).toEqual({ a: ['byAgent', 'sea'], old: ['sea'] });
  // No other server can hold them up.
  expect(sent.flatMap(({ path, to }) => (path.startsWith('/targets') ? to : []))).toEqual([home, home]);
  for (const row of rows) await undo(row);
  // `work` returns at the end: an Undo appends, it does not restore the order.
  expect(tags).toEqual({ a: ['byAgent', 'work'], old: ['sea'] });
});

test('tags that follow each other within seconds are all kept, also by Undo, though the lists are behind', async () => {
  let saved: string[] = [];
  await startCore(pairedWithBoth(), ({ path, body }) => {
    if (path === '/session/tags') saved = (body as { tags: string[] }).tags;
    return path === '/session/tags' ? {} : { sessions: [{ session: 'a', title: 'a', tags: ['work'] }] };
  });
  const { changeTags } = await import('./changeTags');
  const row = { session: 'a', title: 'a', tags: ['work'] };
  const change = (add: string[], remove: string[] = []) => changeTags({ chat: { add, remove } });
  const sea = change(['sea']);
  await Promise.all([sea.run(row), change(['tide'], ['work']).run(row)]);
  expect(saved).toEqual(['sea', 'tide']);
  await sea.undo(row);
  // The list still says `work`. Replaying both changes gives `sea`, `tide`, and the Undo takes off
  // `sea`.
  expect(saved).toEqual(['tide']);
});
