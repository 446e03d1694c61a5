/*
 * Checks reading and changing the mark-as-read setting across two paired servers that a fake core
 * answers for. The answers depend on variables that a test changes midway, so one test can show a
 * server first refusing or lacking chats and then behaving differently.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('chats are marked read in one way at every server that has some, and one that keeps its own is named', async () => {
  const modes: Record<string, string> = { [home]: 'open', [other]: 'open' };
  let refuses = true;
  // A number returned here stands for an HTTP status. An accepted POST stores the mode, so later
  // answers reflect it.
  const { sent } = await startCore(pairedWithBoth(), ({ to, method, path, body }) => {
    if (path === '/bridges') return { bridges: [] };
    if (method === 'POST' && to === other && refuses) return 403;
    if (method === 'POST') modes[to] = (body as { mode: string }).mode;
    return { mode: modes[to] };
  });
  const { failuresOf, loadChatServers, readsOnOpen, setReadOnOpen } = await import('./readOnOpen');
  const half = await setReadOnOpen(await loadChatServers(), false);
  // One server still in the open mode makes the whole setting read as on.
  expect([modes[home], readsOnOpen(half), failuresOf(half)]).toEqual(['reply', true, 'other.test: HTTP 403']);
  refuses = false;
  const all = await setReadOnOpen(half, false);
  expect([modes[other], readsOnOpen(all), failuresOf(all)]).toEqual(['reply', false, '']);
  // Two calls to two servers make four: the server that had already switched is asked again.
  expect(sent.filter(({ method }) => method === 'POST')).toHaveLength(4);
});

test('a server without chats has no say, and one that is away counts as on', async () => {
  let answer: number | 'down' = 404;
  await startCore(pairedWithBoth(), ({ to }) => (to === other ? answer : { mode: 'reply' }));
  const { loadChatServers, readsOnOpen } = await import('./readOnOpen');
  expect(readsOnOpen(await loadChatServers())).toBe(false);
  answer = 'down';
  expect(readsOnOpen(await loadChatServers())).toBe(true);
});
