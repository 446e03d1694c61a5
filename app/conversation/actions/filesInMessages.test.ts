/*
 * Tests how uploads and the messages that wait for them find each other, with the real modules
 * against a server that open fakes. A test begins an upload with choose, sends or takes back words
 * meanwhile, and then calls the function that choose returned to let the upload end. Then it
 * compares what has left for the server with what is in the box, so that a file which got lost,
 * doubled or attached to other words shows up.
 */
import { expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import { createTestActions } from './testThreadActions';

/** A conversation, its box, and the files that are chosen there. Each upload ends when the test says so. */
async function open(stored: Record<string, string> = {}) {
  let draft = {};
  let refusals = 0;
  const core = await startCore({ ...pairedWithBoth(), ...stored }, ({ method, path, body }) => {
    if (method === 'POST' && path === '/draft') draft = body as object;
    if (!path.startsWith('/upload')) return path.startsWith('/draft') ? draft : {};
    // Lowered before it is compared: refuseNext sets 1, so the next upload sees 0 and gets a 507,
    // and the one after it sees -1 and succeeds.
    refusals -= 1;
    return refusals >= 0 ? 507 : { path: `/up/${new URLSearchParams(path.split('?')[1]).get('name')}` };
  });
  const { LiveThread } = await import('~/core/thread/LiveThread');
  const { actions, page } = await createTestActions(new LiveThread('t'), { isRoom: true });
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const { sendFiles } = await import('~/composer/attach/sendFiles');
  const box = boxOf('t');
  // changeOwn fills the box through page.box, which is a mock here. Without this line its words
  // would not reach the real box that the tests read.
  page.box.put.mockImplementation((text: string) => box.put({ text }, 'first'));
  const choose = (name: string, replaces?: string, draftKey = 't') => {
    let arrive = () => {};
    const made = new Promise<File>((resolve) => {
      arrive = () => resolve(new File(['x'], name));
    });
    // The upload starts now, with a file that is still a promise. The test can thus send the words
    // in between and let the file come later.
    const stored = sendFiles([{ name, made }], { draftKey }, { replaces });
    return async () => {
      arrive();
      await stored;
      // One more turn of the event loop, so that what the finished upload sets off, such as
      // sending the waiting message, has begun before the test looks.
      await new Promise((resolve) => setTimeout(resolve));
    };
  };
  const send = (words: string) =>
    void actions.send(box.withFiles(words), { replyTo: box.target() ?? undefined, fromBox: true });
  return {
    ...core,
    ...(await import('~/core/sessions/sends/sends')),
    ...(await import('~/core/sessions/drafts/drafts')),
    ...(await import('~/composer/attach/arrivals')),
    actions,
    boxOf,
    box,
    choose,
    send,
    refuseNext: () => {
      refusals = 1;
    },
    /** What has left for these addresses. */
    sentTo: (...paths: string[]) =>
      core.sent.flatMap(({ path, body }) => (paths.includes(path) ? (body as { text: string }).text : [])),
  };
}

const withFile = (words: string, name: string) => `${words}\n\nShared file: /up/${name}`;

test('a file that was moved here with its message leaves once', async () => {
  const { box, send, sentTo } = await open();
  const moved = withFile('What is this?', 'pier.txt');
  box.write(moved);
  // The words already contain the line of the file, and the box was given it too; withFiles must
  // not add it again.
  send(moved);
  await expect.poll(() => sentTo('/reply')).toEqual([moved]);
});

test('a message waits for its file, and a later one doesn’t', async () => {
  const { choose, send, sentTo, box } = await open();
  const arrive = choose('pier.txt');
  send('What is this?');
  send('And tomorrow?');
  await vi.waitFor(() => expect(sentTo('/reply')).toEqual(['And tomorrow?']));
  await arrive();
  expect([sentTo('/reply'), box.text()]).toEqual([['And tomorrow?', withFile('What is this?', 'pier.txt')], '']);
});

test.each([
  ['to change it', 'changeOwn', withFile('What is this?', 'pier.txt')],
  ['for good', 'retract', ''],
] as const)('a waiting message that is taken back %s has its file, or nobody has', async (_why, how, text) => {
  const { choose, send, sentTo, box, actions, loadPendingSends } = await open();
  const arrive = choose('pier.txt');
  send('What is this?');
  // The message has a sendId and no id, so even in a room changeOwn doesn't turn it into an edit
  // but takes the send back. It puts the words into the box, where the file joins them on arrival,
  // whereas retract has forgotten the file by then.
  await actions[how]({ sendId: loadPendingSends('t')[0]?.id, text: 'What is this?' });
  await arrive();
  expect([sentTo('/reply'), box.text()]).toEqual([[], text]);
});

test('an edit and the draft beneath it each go with their own file', async () => {
  const { choose, send, sentTo, box } = await open();
  box.write('New');
  const arrivals = [choose('new.txt')];
  // The draft and its upload are laid aside here. Sending the edit brings them back, so that the
  // second send finds no target and goes to /reply.
  box.setTarget({ id: 'm1', text: 'Old', edit: true });
  arrivals.push(choose('old.txt'));
  send('Older');
  send('New');
  // The files arrive in the order they were chosen, so that of the draft comes first, though its
  // message was sent last.
  for (const arrive of arrivals) await arrive();
  expect([sentTo('/session/edit'), sentTo('/reply')]).toEqual([
    [withFile('Older', 'old.txt')],
    [withFile('New', 'new.txt')],
  ]);
});

test('a file that is refused fails its message, and comes with Retry; a box loses it, and says why', async () => {
  const { choose, send, sentTo, box, refuseNext, loadPendingSends, readDraft, actions, failuresOf } = await open();
  refuseNext();
  const arrive = choose('pier.txt');
  send('Which one?');
  await arrive();
  const [failed] = loadPendingSends('t');
  expect([failed?.state, failed?.error]).toEqual(['failed', expect.stringContaining('pier.txt: ')]);
  actions.retry(failed?.id ?? '');
  await vi.waitFor(() => expect(sentTo('/reply')).toEqual([withFile('Which one?', 'pier.txt')]));
  expect(readDraft('t')).toMatchObject({ text: '', offered: undefined });

  // The words of a failed message are offered elsewhere until it has left, whatever arrived for it meanwhile.
  refuseNext();
  const files = [choose('a.txt'), choose('b.txt')];
  send('Both');
  for (const next of files) await next();
  actions.retry(loadPendingSends('t').at(-1)?.id ?? '');
  await vi.waitFor(() => expect(sentTo('/reply')).toHaveLength(2));
  expect(readDraft('t').offered).toBeUndefined();

  box.write('And this?');
  refuseNext();
  await choose('quay.txt')();
  expect([box.text(), failuresOf('t')]).toEqual(['And this?', [expect.any(String)]]);
});

test.each([
  ['of the page', 'What is this?\n\nShared file: uploading:ended/1/pier.txt'],
  ['of an earlier version', 'What is this?'],
])('after a restart, a message without a file %s goes back to the box, and other words wait', async (_what, text) => {
  // waitsFor names a file that this page doesn't have, as its upload began in a page before it. So
  // retry can't send; it takes the words into the box.
  const send = { id: '1', text, at: Date.now() / 1_000, before: [], state: 'failed', waitsFor: ['pier.txt'] };
  const { actions, box, loadPendingSends, waitingStore, sentTo } = await open({
    'mivora.chat.pending.t': JSON.stringify([send]),
  });
  box.write('Half written');
  actions.retry('1');
  expect([box.content().words, loadPendingSends('t'), sentTo('/reply')]).toEqual(['What is this?', [], []]);
  expect(waitingStore('t').get()).toMatchObject([{ text: 'Half written' }]);
});

test('a photo for one person doesn’t come to another one', async () => {
  const { choose, boxOf, readDraft, newChatDraftKey: key, waitingStore, loadPendingSends, ...core } = await open();
  const { sendFirstMessage } = await import('~/conversation/new/send/startChat');
  const { changeChoices, openChoices } = await import('~/conversation/new/choices');
  openChoices({ cwd: '', agent: '', server: '', tags: [] }, false);
  const writeTo = (name: string, words: string) => {
    changeChoices(() => ({ person: { id: name, name } }));
    boxOf(key).write(words);
  };
  writeTo('Ann', 'The pier');
  const arrive = choose('pier.jpg', undefined, key);
  const choices = core.boxChoices(key);
  const request = { choices, options: {}, way: { service: 'sms', address: '1' }, agent: '', where: '' };
  void sendFirstMessage(boxOf(key).text(), request as never, { showStatus() {} }, { fromBox: true });
  writeTo('Bob', 'Hello');
  const [waiting] = loadPendingSends(key);
  // By now the box belongs to Bob. The returned message must wait beside it with Ann as its
  // person, and the photo that arrives later has to find it there.
  if (waiting) core.returnToBox(key, waiting);
  core.discardSend(key, waiting?.id ?? '');
  await arrive();
  expect([readDraft(key).text, waitingStore(key).get()]).toMatchObject([
    'Hello',
    [{ text: withFile('The pier', 'pier.jpg'), choices: { person: { name: 'Ann' } } }],
  ]);
});

test('an edited photo takes the place of the first one, also in a message that has left', async () => {
  const { choose, send, sentTo, box, refuseNext, loadPendingSends } = await open();
  const files = () => box.content().files;
  box.write('Look', ['/first.png', '/other.png']);
  // A refused replacement leaves the first photo where it was; the second try takes over its
  // position in the list.
  refuseNext();
  await choose('edited.png', '/first.png')();
  expect(files()).toEqual(['/first.png', '/other.png']);
  await choose('edited.png', '/first.png')();
  expect(files()).toEqual(['/up/edited.png', '/other.png']);
  const arrive = choose('again.png', '/up/edited.png');
  send('Look');
  // The page may end now, and the first one must not go in its place.
  expect(loadPendingSends('t')[0]?.text).not.toContain('Shared file: /up/edited.png');
  await arrive();
  expect(sentTo('/reply')).toEqual(['Look\n\nShared file: /up/again.png\nShared file: /other.png']);

  box.write('', ['/first.png']);
  const late = choose('edited.png', '/first.png');
  // With the photo gone that it was to replace, the new one has no place left and must not appear
  // by itself.
  box.detach('/first.png');
  await late();
  expect(box.text()).toBe('');
});

test('nobody gets the recording of a message that was cancelled, also after a restart', async () => {
  const { box, send, actions, loadPendingSends } = await open();
  const { keepClip, returnClips } = await import('~/core/files/begunClips');
  const clip = keepClip({ draftKey: 't', type: 'audio/webm' });
  box.attach([clip.pending]);
  clip.end();
  send('Listen');
  // The text given here names no recording. retract finds it through sendId, in the stored text of
  // the send, and forgets it; otherwise returnClips could put it back into the box.
  await actions.retract({ sendId: loadPendingSends('t')[0]?.id, text: 'Listen' });
  returnClips();
  expect(box.text()).toBe('');
});
