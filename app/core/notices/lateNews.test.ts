import { beforeEach, expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

const load = async () => ({
  ...(await import('./lateNews')),
  ...(await import('~/core/thread/sends')),
  ...(await import('~/core/sessions/drafts/box')),
});
let core: Awaited<ReturnType<typeof load>>;
beforeEach(async () => {
  await startCore(pairedWithBoth());
  core = await load();
});
const texts = () => core.lateNews.get().map(({ text }) => text);

function fail(text: string, aside?: true) {
  const id = core.addSend('t', { text }, { aside });
  core.markFailed('t', id, { error: 'Full' });
  core.tellLate(core.unsentNews('t', { text }, 'Full'));
  return id;
}

test.each<[string, (id: string) => void]>([
  ['sent again', (replaces) => core.addSend('t', { text: 'Hi' }, { replaces })],
  ['discarded', (id) => core.dropFailed('t', id)],
  ['looked at', () => core.dropNewsShownAt('/t/t')],
])('what is said of a failed message ends when that is %s', (_how, act) => {
  const id = fail('Hi');
  core.dropNewsShownAt('/');
  expect(texts()).toHaveLength(1);
  act(id);
  expect(texts()).toEqual([]);
});

test('words that are back in their box don’t say why, so the line stays until they leave it', () => {
  fail('Hi', true);
  core.dropNewsShownAt('/t/t');
  core.boxOf('t').write('Hi there');
  expect(texts()).toHaveLength(1);
  core.boxOf('t').write('');
  expect(texts()).toEqual([]);
});

test('the lines about a server go when the user signs out of it', async () => {
  const { signOutOf } = await import('~/core/pairing/forgetServer');
  const { setThreadServer } = await import('~/core/net/routing/threadServers');
  setThreadServer('away', other);
  const stop = core.startCutOffNews();
  for (const path of ['/t/away', '/t/t']) core.tellLate({ text: path, failed: true, path });
  await signOutOf({ key: other });
  expect(texts()).toEqual(['/t/t']);
  stop();
});

test('each refused message of a thread has a line of its own', () => {
  fail('Hi');
  fail('Bye');
  expect(texts()).toEqual([expect.stringMatching(/^Bye · /), expect.stringMatching(/^Hi · /)]);
});

const onPage = { path: '/settings/speech', title: 'Speech', pressed: 'Read aloud' };
const inThread = { path: '/t/a', title: 'A', tried: 'Save as a note', pressed: 'Save as a note' };
const ofThing = { path: '/', title: 'Home', tried: 'Old phone', pressed: 'Revoke', name: 'revoke:1' };
test.each([
  [onPage, 'Speech · Read aloud: No', onPage, { ...onPage, pressed: 'Show thinking' }],
  [inThread, 'Save as a note: No', inThread, { ...inThread, path: '/t/b' }],
  [ofThing, 'Old phone · Revoke: No', { ...ofThing, path: '/devices' }, { ...ofThing, name: 'rename:1' }],
])('a refusal names what was tried, and its line ends when that is tried again: %#', (begun, text, same, other) => {
  core.tellLateFailure(new Error('No'), begun);
  core.dropNewsOfChange(other);
  expect(texts()).toEqual([text]);
  core.dropNewsOfChange(same);
  expect(texts()).toEqual([]);
});
