/*
 * Runs the share queue against real draft boxes and an in-memory list of uploads, with the upload
 * itself replaced by each test. Two queues over the same list stand for a page and its successor,
 * which shows what survives a restart. The last test covers the words that a shared item adds to a
 * draft.
 */
import { expect, test, vi } from 'vitest';
import type { SharedItem } from '~/core/native/files/shareIn';
import { startCore } from '~/core/net/testCore';
import { createStore } from '~/lib/store';
import type { ShareQueueDeps, ShareUpload } from './ShareQueue';
import { sharedWords } from './sharedWords';

const filesOf = (...names: string[]) => names.map((name) => ({ path: name, name, mime: '' }));

/** A queue, and the one of the page that follows it. */
async function makeQueues(upload: ShareQueueDeps['upload']) {
  await startCore({});
  const { ShareQueue } = await import('./ShareQueue');
  const { boxOf } = await import('~/core/sessions/drafts/box');
  const uploads = createStore<ShareUpload[]>([]);
  const deps = { uploads, upload, onFailed: vi.fn() };
  const attached = () => boxOf('s1').content().files;
  // Both share the stored uploads, but each has its own list of ids being sent and its own chain
  // of jobs.
  const [queue, next] = [new ShareQueue(deps), new ShareQueue(deps)];
  return { uploads, attached, onFailed: deps.onFailed, queue, next, box: boxOf('s1') };
}

test('a refused file waits for the user, also after a restart, and holds up no other', async () => {
  // Only the first call fails, so a is refused and b still goes through.
  const upload = vi.fn(async ({ file }: ShareUpload) => `/${file.name}`).mockRejectedValueOnce(new Error('full'));
  const { uploads, attached, onFailed, queue, next, box } = await makeQueues(upload);
  const words = box.id();
  await queue.add('s1', 'Tides', filesOf('a', 'b'));
  next.resume();
  // A refused file has an error without being away, so resume() skips it and the next page sends
  // nothing.
  expect([box.text(), next.sending.get()]).toEqual(['Shared file: /b', []]);
  expect(uploads.get()).toMatchObject([{ file: { name: 'a' }, error: 'full' }]);
  expect(onFailed).toHaveBeenCalledOnce();

  // Other words have the box by now.
  box.layAside();
  box.put({ text: 'For an agent' });
  const id = uploads.get()[0]?.id ?? '';
  // The second call finds the id among those being sent and only returns the running job, so the
  // file is attached once.
  await Promise.all([next.send(id), next.send(id)]);
  expect([box.text(), uploads.get()]).toEqual(['For an agent', []]);
  box.show(words);
  // The upload remembers the id of its words, so the retry reaches them although they were laid
  // aside. a comes last because its failure took it out and the retry attached it anew.
  expect(attached()).toEqual(['/b', '/a']);
});

test('files go by themselves once their server is back, or after a restart, but only into a box', async () => {
  let away = true;
  const { uploads, attached, onFailed, queue, next, box } = await makeQueues(async ({ file }) => {
    const { ApiError } = await import('~/core/model/apiError');
    // The queue takes this error for an absent server: the file keeps its place in the box and the
    // user is not told.
    if (away) throw new ApiError('away', 0, {}, undefined, 'https://home.test');
    return `/${file.name}`;
  });
  const { setRetryRule } = await import('~/lib/async/worthRetry');
  const { addSend, markFailed } = await import('~/core/sessions/sends/sends');
  const back: (() => void)[] = [];
  // Collects the retries instead of timing them, in the order of the failures: b, a, c.
  setRetryRule((_error, again) => {
    back.push(again);
    return () => {};
  });
  await queue.add('s1', 'Tides', filesOf('b'));
  markFailed('s1', addSend('s1', { text: box.text() }, { fromBox: true }), { error: 'away' });
  await queue.add('s1', 'Tides', filesOf('a', 'c'));
  away = false;
  // Retries b and a only. b is skipped because a message that left the box names it, and c waits
  // for resume() on the next page.
  for (const again of back.slice(0, 2)) again();
  await vi.waitFor(() => expect(attached()).toEqual(['/a']));
  next.resume();
  await vi.waitFor(() => expect(attached()).toEqual(['/a', '/c']));
  expect(uploads.get()).toMatchObject([{ file: { name: 'b' } }]);
  expect(onFailed).not.toHaveBeenCalled();
});

test('removing a file that is stuck lets the next one start, and its late end changes nothing', async () => {
  let finish: (path: string) => void = () => {};
  // The first upload hangs until finish is called; later ones return at once.
  const upload = vi.fn(async () => '/b').mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const { uploads, queue, box } = await makeQueues(upload);
  const sent = queue.add('s1', 'Tides', filesOf('a', 'b'));
  await vi.waitFor(() => expect(upload).toHaveBeenCalledOnce());
  // Removing it settles the race inside the running job, so the chain moves on to b.
  queue.remove(uploads.get()[0]?.id ?? '');
  await sent;
  finish('/a');
  await Promise.resolve();
  expect([box.text(), uploads.get(), queue.sending.get()]).toEqual(['Shared file: /b', [], []]);
});

// A subject is left out when the text already contains it, or when there are files and no text.
test.each<[Partial<SharedItem>, string]>([
  [{ subject: 'Tides', text: 'https://a.test' }, 'Tides\nhttps://a.test'],
  [{ subject: 'Tides', text: 'Tides https://a.test' }, 'Tides https://a.test'],
  [{ subject: 'Screenshot (5 Jan 2024)', files: [{ path: '/a.png', name: 'a.png', mime: '', size: 1 }] }, ''],
  [{ quote: true, text: 'one\ntwo', link: 'https://a.test' }, '> one\n> two\nhttps://a.test'],
])('the words of %j', (item, words) => {
  const empty = { text: '', subject: '', quote: false, from: '', link: '', files: [], failed: 0 };
  expect(sharedWords({ ...empty, ...item })).toBe(words);
});
