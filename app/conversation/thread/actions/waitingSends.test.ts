/*
 * Checks what becomes of a message that was sent while its file was still uploading.
 * `leaveWaiting` sets the scene with an upload that stays open until `finish` is called, so a test
 * can act in between. The results are read from the list of posted texts, the box, the draft and
 * the pending sends.
 */
import { expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * Imported on call, so that `startCore` can run first; the restart test loads a second time after
 * starting again.
 */
const load = async () => ({
  ...(await import('~/core/thread/sends')),
  ...(await import('~/composer/attach/incoming')),
  ...(await import('./waitingSends')),
  ...(await import('~/core/sessions/drafts/drafts')),
  ...(await import('~/core/sessions/drafts/box')),
});

/** "What is this?" was sent, and its user has left before the file was there. */
async function leaveWaiting() {
  // The fake server remembers the last draft posted and returns it for draft paths.
  let draft = {};
  const { storage } = await startCore(pairedWithBoth(), ({ method, path, body }) => {
    if (method === 'POST' && path === '/draft') draft = body as object;
    return path.startsWith('/draft') ? draft : {};
  });
  const core = await load();
  const posted: string[] = [];
  // Drops the waiting entry that this message replaces, then reports success: `push` returns the
  // new length, which is at least 1.
  const post = async (text: string, { replaces = '' }) => {
    core.discardSend('t', replaces);
    return posted.push(text) > 0;
  };
  let endUpload = () => {};
  const stored = new Promise<void>((resolve) => {
    endUpload = resolve;
  });
  const toBox = (paths: string[]) => core.boxOf('t').attach(paths);
  // The callback may name `file` before it is assigned, because that part runs only once `stored`
  // resolves.
  const file = core.addIncoming('t', () => stored.then(() => file.deliver(['/pier.txt'], toBox)).then(() => true));
  core.noteUpload('t', 'pier.txt');
  core.sendWhenReady('t', { text: 'What is this?' }, post);
  const id = core.loadPendingSends('t')[0]?.id ?? '';
  const finish = async () => {
    endUpload();
    // A timer fires after the queued promise callbacks, so the delivery has run its course before
    // the test looks.
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { ...core, post, posted, id, storage, finish };
}

test('a file goes with the message that it was sent with, and with no later one', async () => {
  const { sendWhenReady, post, posted, finish } = await leaveWaiting();
  // This message has no file to wait for, so it overtakes the first.
  sendWhenReady('t', { text: 'And tomorrow?' }, post);
  await vi.waitFor(() => expect(posted).toEqual(['And tomorrow?']));
  await finish();
  expect(posted).toEqual(['And tomorrow?', 'What is this?\n\nShared file: /pier.txt']);
});

test.each([
  ['to change it', true, 'Shared file: /pier.txt'],
  ['for good', false, ''],
])('a waiting message that was taken back %s is not sent', async (_why, keepsFiles, box) => {
  const { takeBackWaiting, boxOf, posted, id, finish } = await leaveWaiting();
  expect(takeBackWaiting('t', id, keepsFiles)).toBe(true);
  await finish();
  expect([posted, boxOf('t').text()]).toEqual([[], box]);
});

test('a file that comes with the second try leaves no copy of the words in the box', async () => {
  const { sendWhenReady, retryFiles, addIncoming, addFiles, loadPendingSends, readDraft, post, posted } =
    await leaveWaiting();
  // The first try reports failure, which offers the words to the draft. The second adds the file
  // under `id`, which is assigned by then.
  let tries = 0;
  addIncoming('u', async () => {
    tries += 1;
    if (tries > 1) addFiles('u', id, ['/pier.txt']);
    return tries > 1;
  });
  sendWhenReady('u', { text: 'Which one?' }, post);
  const id = loadPendingSends('u')[0]?.id ?? '';
  await vi.waitFor(() => expect(readDraft('u').offered).toBe('Which one?'));
  retryFiles('u', id, post);
  await vi.waitFor(() => expect(posted).toEqual(['Which one?\n\nShared file: /pier.txt']));
  expect(readDraft('u')).toMatchObject({ text: '', offered: undefined });
});

test('after a restart, the words come back to the box, and others there wait beside it', async () => {
  const { id, post, storage } = await leaveWaiting();
  // The old storage goes into a new start, while the upload itself is never finished.
  await startCore(Object.fromEntries(storage));
  const { boxOf, loadPendingSends, markFailed, retryFiles, waitingStore } = await load();
  markFailed('t', id, { error: 'Cut off' });
  boxOf('t').write('Half written');
  expect(retryFiles('t', id, post)).toBe(true);
  // The sent words take the box, the pending entry is gone, and the half-written text moves to the
  // waiting store.
  expect([boxOf('t').text(), loadPendingSends('t')]).toEqual(['What is this?', []]);
  expect(waitingStore('t').get()).toMatchObject([{ text: 'Half written' }]);
});
