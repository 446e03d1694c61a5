import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

const file = (name: string, text = 'words') => new File([text], name);

test('a file is uploaded to its thread’s server, and fails without a returned path', async () => {
  let answer: object = { path: '/up/a' };
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  const { uploadFile, fetchUpload } = await import('./uploads');
  expect(await uploadFile(file('a b.txt'), other)).toEqual({ path: '/up/a' });
  await uploadFile(file(''));
  await fetchUpload('/up/a', undefined, other);
  expect(sent.map(({ to, token, path }) => [to, token, path])).toEqual([
    [other, 'other-token', '/upload?name=a%20b.txt'],
    [home, 'home-token', '/upload?name=file'],
    [other, 'other-token', '/upload?path=%2Fup%2Fa'],
  ]);
  answer = { ok: true };
  await expect(uploadFile(file('a'))).rejects.toMatchObject({ status: 200, payload: answer });
  await expect(fetchUpload('phone-file:gone')).rejects.toMatchObject({ status: 404 });
  expect(sent).toHaveLength(4);
});

test('a server cannot pass off a file of the phone as the link to an upload', async () => {
  await startCore(pairedWithBoth(), () => ({ url: 'https://localhost/_capacitor_file_/data/login.db' }));
  const { fetchUploadLink } = await import('./uploads');
  await expect(fetchUploadLink('/up/a')).rejects.toMatchObject({ status: 200 });
});

test('a file on the phone follows a server that has moved', async () => {
  const moved = 'https://moved.test';
  const upload = vi.fn(async (_path: string, url: string, _headers: object) =>
    url.startsWith(moved) ? { status: 200, body: '{"path":"/up/b"}' } : { status: 503, body: '' },
  );
  vi.doMock('~/core/native/files/shareIn', () => ({ uploadSharedFile: upload }));
  const lookup = { [home]: 'https://lookup.test/where', [other]: 'https://lookup.test/other' };
  await startCore(pairedWithBoth(lookup), ({ path }) => (path === '/where' ? { url: moved } : {}));
  const { uploadPhoneFile } = await import('./uploads');
  const shared = { path: '/data/b', name: 'b.mp4' };
  expect(await uploadPhoneFile(shared, home)).toEqual({ path: '/up/b' });
  expect(upload.mock.calls).toEqual([
    ['/data/b', `${home}/upload?name=b.mp4`, { Authorization: 'Bearer home-token' }],
    ['/data/b', `${moved}/upload?name=b.mp4`, { Authorization: 'Bearer home-token' }],
  ]);
  // The other server has no new address, so its own response counts.
  await expect(uploadPhoneFile(shared, other)).rejects.toMatchObject({ status: 503, message: 'HTTP 503' });
  expect(upload.mock.lastCall?.[2]).toEqual({ Authorization: 'Bearer other-token' });
  upload.mockClear();
  await expect(uploadPhoneFile(shared, 'https://stranger.test')).rejects.toMatchObject({ status: 401 });
  expect(upload).not.toHaveBeenCalled();
  vi.doUnmock('~/core/native/files/shareIn');
});

test('a text response to a photo edit explains the failure', async () => {
  await startCore(pairedWithBoth(), () => ({ why: 'too_big' }));
  const { editPhoto } = await import('./photoEdit');
  await expect(editPhoto(file('a.jpg'), { preset: 'warm' })).rejects.toMatchObject({
    status: 200,
    message: 'too_big',
    payload: { why: 'too_big' },
  });
});

test('a photo in a chat that the phone bridges is edited by the current server', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => ({ available: true }));
  const { editPhoto, fetchPhotoEditPresets } = await import('./photoEdit');
  expect(await fetchPhotoEditPresets('phone.ann')).toMatchObject({ available: true });
  await editPhoto(file('a.jpg'), { preset: 'warm' }, 'phone.ann').catch(() => {});
  expect(sent.map(({ to, path }) => to + path)).toEqual([
    `${home}/photo/edit/presets`,
    `${home}/photo/edit?preset=warm`,
  ]);
});

/** A fake XMLHttpRequest driven by the test. */
class FakeUpload {
  static last: FakeUpload;
  url = '';
  headers: Record<string, string> = {};
  upload: { onprogress?: (event: object) => void } = {};
  status = 0;
  statusText = '';
  responseText = '';
  onload?: () => void;
  onerror?: () => void;
  onabort?: () => void;
  onloadend?: () => void;
  constructor() {
    FakeUpload.last = this;
  }
  open(_method: string, url: string) {
    this.url = url;
  }
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  send() {}
  abort() {
    this.onabort?.();
    this.onloadend?.();
  }
  progress(loaded: number, total: number) {
    this.upload.onprogress?.({ lengthComputable: total > 0, loaded, total });
  }
  answer(status: number, responseText: string) {
    Object.assign(this, { status, responseText });
    this.onload?.();
    this.onloadend?.();
  }
}

test('a practice video reports progress and is added on the server that provides practices', async () => {
  const services = [{ id: 'practice', routes: ['/practice'], server: { base: other } }];
  const stored = { ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) };
  const { sent } = await startCore(stored);
  vi.stubGlobal('XMLHttpRequest', FakeUpload);
  const { uploadPracticeVideo } = await import('~/core/api/media/practiceUpload');
  const steps: number[] = [];
  const follow = (fraction: number) => void steps.push(fraction);

  const added = uploadPracticeVideo(file('sun.salute.mp4'), follow);
  const { last } = FakeUpload;
  expect([last.url, last.headers.Authorization]).toEqual([`${other}/upload?name=sun.salute.mp4`, 'Bearer other-token']);
  last.progress(1, 0);
  last.progress(1, 4);
  last.answer(200, '{"path":"/up/sun"}');
  await added;
  expect(steps).toEqual([0.25, 1]);
  expect(sent).toMatchObject([
    { to: other, path: '/practice', body: { action: 'add', upload: '/up/sun', title: 'sun.salute' } },
  ]);

  const refused = uploadPracticeVideo(file('.mp4'), follow);
  FakeUpload.last.answer(413, '{"error":"Too long"}');
  await expect(refused).rejects.toMatchObject({ status: 413, message: 'Too long' });

  const stop = new AbortController();
  const stopped = uploadPracticeVideo(file('a.mp4'), follow, stop.signal);
  stop.abort();
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
  expect(sent).toHaveLength(1);
});
