import { expect, test, vi } from 'vitest';
import type { SharedItem } from '~/core/native/files/shareIn';
import { ApiError } from '~/core/net/apiError';
import { setRetryRule } from '~/lib/async/worthRetry';
import { createStore } from '~/lib/store';
import { ShareQueue, type ShareQueueDeps, type ShareUpload } from './ShareQueue';
import { sharedWords } from './sharedWords';

const filesOf = (...names: string[]) => names.map((name) => ({ path: name, name, mime: '' }));

/** A queue, and the one of the page that follows it. */
function makeQueues(upload: ShareQueueDeps['upload']) {
  const uploads = createStore<ShareUpload[]>([]);
  const attached: string[] = [];
  const deps = { uploads, upload, attach: (_: ShareUpload, path: string) => attached.push(path), onFailed: vi.fn() };
  return { uploads, attached, onFailed: deps.onFailed, queue: new ShareQueue(deps), next: new ShareQueue(deps) };
}

test('a refused file waits for the user, also after a restart, and holds up no other', async () => {
  const upload = vi.fn(async ({ file }: ShareUpload) => `/${file.name}`).mockRejectedValueOnce(new Error('full'));
  const { uploads, attached, onFailed, queue, next } = makeQueues(upload);
  await queue.add('s1', 'Tides', filesOf('a', 'b'));
  next.resume();
  expect([attached, next.sending.get()]).toEqual([['/b'], []]);
  expect(uploads.get()).toMatchObject([{ file: { name: 'a' }, error: 'full' }]);
  expect(onFailed).toHaveBeenCalledOnce();

  const id = uploads.get()[0]?.id ?? '';
  await Promise.all([next.send(id), next.send(id)]);
  expect([attached, uploads.get()]).toEqual([['/b', '/a'], []]);
});

test('files go by themselves once their server is back, or after a restart, but only into a box', async () => {
  const back: (() => void)[] = [];
  setRetryRule((_error, again) => {
    back.push(again);
    return () => {};
  });
  let away = true;
  const { uploads, attached, onFailed, queue, next } = makeQueues(async ({ file }) => {
    if (away) throw new ApiError('away', 0, {}, undefined, 'https://home.test');
    return `/${file.name}`;
  });
  await queue.add('s1', 'Tides', filesOf('a', 'b', 'c'));
  uploads.set((all) => all.map((one) => (one.file.name === 'b' ? { ...one, sentIn: 'm1' } : one)));
  away = false;
  for (const again of back.slice(0, 2)) again();
  await vi.waitFor(() => expect(attached).toEqual(['/a']));
  next.resume();
  await vi.waitFor(() => expect(attached).toEqual(['/a', '/c']));
  expect(uploads.get()).toMatchObject([{ file: { name: 'b' } }]);
  expect(onFailed).not.toHaveBeenCalled();
});

test('removing a file that is stuck lets the next one start, and its late end changes nothing', async () => {
  let finish: (path: string) => void = () => {};
  const upload = vi.fn(async () => '/b').mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const { uploads, attached, queue } = makeQueues(upload);
  const sent = queue.add('s1', 'Tides', filesOf('a', 'b'));
  await vi.waitFor(() => expect(upload).toHaveBeenCalledOnce());
  queue.remove(uploads.get()[0]?.id ?? '');
  await sent;
  finish('/a');
  await Promise.resolve();
  expect([attached, uploads.get(), queue.sending.get()]).toEqual([['/b'], [], []]);
});

test.each<[Partial<SharedItem>, string]>([
  [{ subject: 'Tides', text: 'https://a.test' }, 'Tides\nhttps://a.test'],
  [{ subject: 'Tides', text: 'Tides https://a.test' }, 'Tides https://a.test'],
  [{ quote: true, text: 'one\ntwo', link: 'https://a.test' }, '> one\n> two\nhttps://a.test'],
])('the words of %j', (item, words) => {
  const empty = { text: '', subject: '', quote: false, from: '', link: '', files: [], failed: 0 };
  expect(sharedWords({ ...empty, ...item })).toBe(words);
});
