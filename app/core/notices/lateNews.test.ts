/*
 * Checks the lines that tell of failures after the fact: what they say, and what makes them go.
 * Each test starts a fresh core paired with two servers, raises lines through the functions under
 * test and compares the remaining texts. Lines end in three ways here: their page is shown, their
 * server is signed out of, or the same change is tried again.
 */
import { beforeEach, expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * Runs after `startCore` has reset the modules, so the tests share their lists and sends with the
 * core just started.
 */
const load = async () => ({
  ...(await import('./lateNews')),
  ...(await import('./newsList')),
  ...(await import('~/core/sessions/sends/sends')),
});
let core: Awaited<ReturnType<typeof load>>;
beforeEach(async () => {
  await startCore(pairedWithBoth());
  core = await load();
});
const texts = () => core.lateNews.get().map(({ text }) => text);

/**
 * The send is marked as failed before `unsentNews` runs, because that asks `isFailedMessage`
 * whether the message stands in its thread.
 */
function fail(text: string, aside?: true): void {
  const id = core.addSend('t', { text }, { aside });
  core.markFailed('t', id, { error: 'Full' });
  core.tellLate(core.unsentNews('t', { text }, 'Full'));
}

test('what is said of a failed message ends when the user looks at it, but not where its words are back in their box', () => {
  fail('Hi');
  fail('Bye', true);
  // Neither line leads to `/`, so both stay.
  core.dropNewsShownAt('/');
  expect(texts()).toHaveLength(2);
  core.dropNewsShownAt('/t/t');
  expect(texts()).toEqual([expect.stringMatching(/^Bye · /)]);
});

test('the lines about a server go when the user signs out of it', async () => {
  const { signOutOf } = await import('~/core/pairing/forgetServer');
  const { setThreadServer } = await import('~/core/net/routing/threadServers');
  // Ties one thread to the other server; `t` stays with the current one, whose line must survive.
  setThreadServer('away', other);
  const stop = core.startCutOffNews();
  for (const path of ['/t/away', '/t/t']) core.tellLate({ text: path, failed: true, path });
  await signOutOf({ key: other });
  expect(texts()).toEqual(['/t/t']);
  stop();
});

test('of a message that may have arrived, nobody says that it was not sent', async () => {
  const { ApiError } = await import('~/core/model/apiError');
  // Status 0 means that the outcome is unknown, so the text gives that instead of a refusal.
  const { text } = core.unsentNews('t', { text: 'Hi' }, new ApiError('', 0));
  expect(text).toBe('Hi · It isn’t known whether this arrived.');
});

// The newest line comes first.
test('each refused message of a thread has a line of its own', () => {
  fail('Hi');
  fail('Bye');
  expect(texts()).toEqual([expect.stringMatching(/^Bye · /), expect.stringMatching(/^Hi · /)]);
});

const onPage = { path: '/settings/speech', title: 'Speech', pressed: 'Read aloud' };
const inThread = { path: '/t/a', title: 'A', tried: 'Save as a note', pressed: 'Save as a note' };
const ofThing = { path: '/', title: 'Home', tried: 'Old phone', pressed: 'Revoke', name: 'revoke:1' };
// Without `tried`, a change is told by path, title, pressed and name. With it, by thread, `tried`
// and name, so `revoke:1` matches on `/devices` too, while `rename:1` doesn't.
test.each([
  [onPage, 'Speech · Read aloud: No', onPage, { ...onPage, pressed: 'Show thinking' }],
  [inThread, 'Save as a note: No', inThread, { ...inThread, path: '/t/b' }],
  [ofThing, 'Old phone · Revoke: No', { ...ofThing, path: '/devices' }, { ...ofThing, name: 'rename:1' }],
])('a refusal names what was tried, and its line ends when that is tried again: %#', (begun, text, same, other) => {
  core.tellLateFailure(new Error('No'), begun);
  // A different change goes first, to show that it leaves the line alone.
  core.dropNewsOfChange(other);
  expect(texts()).toEqual([text]);
  core.dropNewsOfChange(same);
  expect(texts()).toEqual([]);
});
