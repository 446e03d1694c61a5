import { expect, test, vi } from 'vitest';
import type { SharedItem } from '~/core/native/files/shareIn';
import { createStore } from '~/lib/store';
import { ShareQueue, type ShareUpload } from './ShareQueue';
import { sharedWords } from './sharedWords';

test('a failed file waits without holding up the others, and the phone’s copies stay until it is gone', async () => {
  const uploads = createStore<ShareUpload[]>([]);
  const upload = vi.fn(async ({ file }: ShareUpload) => `/up/${file.name}`).mockRejectedValueOnce(new Error('full'));
  const deps = { uploads, upload, attach: vi.fn(), onFailed: vi.fn(), onEmpty: vi.fn() };
  const files = ['a', 'b'].map((name) => ({ path: name, name, mime: '' }));
  await new ShareQueue(deps).add('s1', 'Tides', files);
  expect(uploads.get()).toMatchObject([{ file: { name: 'a' }, error: 'full' }]);
  expect(deps.onFailed).toHaveBeenCalledOnce();
  expect(deps.onEmpty).not.toHaveBeenCalled();

  const restarted = new ShareQueue(deps);
  const id = uploads.get()[0]?.id ?? '';
  await Promise.all([restarted.send(id), restarted.send(id)]);
  expect(deps.attach.mock.calls).toMatchObject([
    [{ draftKey: 's1' }, '/up/b'],
    [{ draftKey: 's1' }, '/up/a'],
  ]);
  expect(deps.onEmpty).toHaveBeenCalledOnce();
});

test('removing a file that is stuck lets the next one start, and its late end changes nothing', async () => {
  const uploads = createStore<ShareUpload[]>([]);
  let finish: (path: string) => void = () => {};
  const upload = vi.fn(async () => '/up/b').mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const deps = { uploads, upload, attach: vi.fn(), onFailed: vi.fn(), onEmpty: vi.fn() };
  const queue = new ShareQueue(deps);
  const sent = queue.add('s1', 'Tides', [
    { path: 'a', name: 'a', mime: '' },
    { path: 'b', name: 'b', mime: '' },
  ]);
  await vi.waitFor(() => expect(upload).toHaveBeenCalledOnce());
  queue.remove(uploads.get()[0]?.id ?? '');
  await sent;
  finish('/up/a');
  await Promise.resolve();
  expect([deps.attach.mock.calls, uploads.get(), queue.sending.get()]).toMatchObject([
    [[{ draftKey: 's1' }, '/up/b']],
    [],
    [],
  ]);
});

test.each<[Partial<SharedItem>, string]>([
  [{ subject: 'Tides', text: 'https://a.test' }, 'Tides\nhttps://a.test'],
  [{ subject: 'Tides', text: 'Tides https://a.test' }, 'Tides https://a.test'],
  [{ quote: true, text: 'one\ntwo', link: 'https://a.test' }, '> one\n> two\nhttps://a.test'],
])('the words of %j', (item, words) => {
  const empty = { text: '', subject: '', quote: false, from: '', link: '', files: [], failed: 0 };
  expect(sharedWords({ ...empty, ...item })).toBe(words);
});
