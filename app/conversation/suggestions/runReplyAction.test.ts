/*
 * Tests what each kind of reply action opens, requests and reports. The helper starts a test core
 * with a fixed answer, stubs the browser globals, runs one action in thread "t" and gathers the
 * effects. Each test then compares those effects with what its action should cause.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { ReplyAction } from '~/core/thread/state';

/** Runs an action. Returns the places that it opened, the requests that it made, and its note. */
async function run(action: Partial<ReplyAction>, answer: object | number = {}, server = home) {
  // The same answer serves every request of a test. A number stands for a status, as with the 500
  // in the last test.
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  const open = vi.fn();
  vi.stubGlobal('window', { open });
  vi.stubGlobal('location', { href: 'https://app.test/t/t' });
  // Imported only now, so that the module loads after the core has started and the globals are
  // stubbed.
  const { runReplyAction } = await import('./runReplyAction');
  // Ties the thread to a server, which is how the listening test gets its request sent to the
  // other one.
  (await import('~/core/net/routing/threadServers')).rememberThreadServer('t', server);
  const goTo = vi.fn();
  const deps = { session: 't', reply: 'm', followed: { isAwaited: () => true, goTo }, compact: () => {} };
  const told = await runReplyAction({ kind: 'open', label: 'It', ...action }, deps);
  // In-app paths come before external addresses here, whatever order the calls were made in.
  return { led: [...goTo.mock.calls.map(([{ path }]) => path), ...open.mock.calls.map(([to]) => to)], sent, told };
}

// Just an app path and an https address lead anywhere. An address without a scheme, plain http and
// a script address open nothing, and that without an error.
test.each([
  ['/docs?project=x', ['/docs?project=x']],
  ['https://example.org/a', ['https://example.org/a']],
  ['//example.org/a', []],
  ['http://example.org/a', []],
  ['javascript:alert(1)', []],
])('an action opens %s: %j', async (target, led) => {
  expect((await run({ target })).led).toEqual(led);
});

test('a reminder without a time does nothing; a quiet without one has no end', async () => {
  const reminder = await run({ kind: 'app', verb: 'remind' });
  expect([reminder.sent, reminder.told]).toEqual([[], undefined]);
  const quiet = await run({ kind: 'app', verb: 'quiet' });
  const asked = quiet.sent.find(({ path }) => path === '/session/quiet');
  expect(asked?.body).toMatchObject({ session: 't', until: null });
});

test('a document is read aloud by the server of its thread, and opened there', async () => {
  const { sent, led } = await run({ kind: 'listen', file: { kind: 'doc', path: '/notes.md' } }, {}, other);
  expect(sent.filter(({ path, method }) => path === '/org/listen' && method === 'POST').map(({ to }) => to)).toEqual([
    other,
  ]);
  expect(led).toEqual([`/doc?path=%2Fnotes.md&server=${encodeURIComponent(other)}`]);
  const { orgListen } = await import('~/speech/listen/OrgListenStore');
  expect(orgListen.state.get()).toMatchObject({ server: other, st: { doc: '/notes.md' } });
});

test('a task runs under the reply that offered it, and its failure is reported with its label', async () => {
  const { sent, told } = await run({ kind: 'task', label: 'Run all tests', target: 'tests' }, 500);
  expect(sent[0]).toMatchObject({ path: '/actions/run', body: { session: 't', task: 'tests', key: 'm' } });
  expect(told?.failed).toBe(true);
  expect(told?.text).toMatch(/^Run all tests: /);
});
