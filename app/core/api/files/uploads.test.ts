/*
 * Checks how files travel between the app and two paired servers: uploads from the page and from
 * the phone, reading them back, photo edits and practice videos. Each test starts the core with a
 * function that plays the servers, then imports the module under test inside the test, so that it
 * loads after that setup. Assertions look at the requests recorded in `sent`, or at the status,
 * message and payload of the rejection. Several tests reassign the variable that the fake servers
 * answer from, so their steps depend on their order.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

const file = (name: string, text = 'words') => new File([text], name);

test('a file is uploaded to its thread’s server, and fails without a returned path', async () => {
  let answer: object = { path: '/up/a' };
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  const { uploadFile, fetchUpload } = await import('./uploads');
  expect(await uploadFile(file('a b.txt'), other)).toEqual({ path: '/up/a' });
  // No name and no server: the name falls back to "file", and the upload goes to the current
  // server, which is home.
  await uploadFile(file(''));
  await fetchUpload('/up/a', undefined, other);
  expect(sent.map(({ to, token, path }) => [to, token, path])).toEqual([
    [other, 'other-token', '/upload?name=a%20b.txt'],
    [home, 'home-token', '/upload?name=file'],
    [other, 'other-token', '/upload?path=%2Fup%2Fa'],
  ]);
  // The fake reads `answer` at each request, so from here a 200 arrives without a path. That
  // counts as a failed upload, though the error keeps status 200.
  answer = { ok: true };
  const message = 'The server’s answer could not be understood';
  await expect(uploadFile(file('a'))).rejects.toMatchObject({ status: 200, payload: answer, message });
  await expect(fetchUpload('phone-file:gone')).rejects.toMatchObject({ status: 404 });
  // Three requests from above plus the failed upload. The `phone-file:` reference is looked up on
  // the phone and adds none.
  expect(sent).toHaveLength(4);
});

test('a file that can’t be read any more, and a server that restarts, are told by name', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => 502);
  const { uploadFile, fetchUpload } = await import('./uploads');
  const changed = file('plan.docx');
  const arrayBuffer = () => Promise.reject(new DOMException('changed', 'NotReadableError'));
  // Only the first `slice` fails. The file has 5 bytes, so the upload probes it through `slice`;
  // the second attempt gets the real method and reaches the server.
  vi.spyOn(changed, 'slice').mockReturnValueOnce(Object.assign(new Blob(), { arrayBuffer }));
  await expect(uploadFile(changed, other)).rejects.toThrow('plan.docx: Could not open the file');
  // The probe runs before anything is sent, so an unreadable file isn't mistaken for a server that
  // is away.
  expect(sent).toEqual([]);
  const message = 'Could not reach other.test';
  await expect(uploadFile(changed, other)).rejects.toMatchObject({ message, away: other });
  await expect(fetchUpload('/up/a', undefined, other)).rejects.toMatchObject({ message, away: other });
});

test('a server cannot pass off a file of the phone as the link to an upload', async () => {
  await startCore(pairedWithBoth(), () => ({ url: 'https://localhost/_capacitor_file_/data/login.db' }));
  const { fetchUploadLink } = await import('./uploads');
  // Status 200 shows that the request itself succeeded and that the returned link was refused.
  await expect(fetchUploadLink('/up/a')).rejects.toMatchObject({ status: 200 });
});

test('a file on the phone follows a server that has moved, and fails otherwise with what is wrong', async () => {
  const moved = 'https://moved.test';
  const upload = vi.fn(async (_path: string, url: string, _headers: object) =>
    url.startsWith(moved) ? { status: 200, body: '{"path":"/up/b"}' } : { status: 503, body: '' },
  );
  // `doMock` isn't hoisted, so it has to run before the import of `./uploads` below.
  vi.doMock('~/core/native/files/shareIn', () => ({ uploadSharedFile: upload }));
  const lookup = { [home]: 'https://lookup.test/where', [other]: 'https://lookup.test/other' };
  let isAway = false;
  await startCore(pairedWithBoth(lookup), ({ path }) => {
    // Only home's lookup gives a new address. The one for the other server gets an empty object,
    // which means no move.
    if (path === '/where') return { url: moved };
    return isAway && path === '/me' ? 502 : {};
  });
  const { uploadPhoneFile } = await import('./uploads');
  const shared = { path: '/data/b', name: 'b.mp4' };
  // The 503 from home leads to the lookup, then to a second try at the new address, with home's
  // token still.
  expect(await uploadPhoneFile(shared, home)).toEqual({ path: '/up/b' });
  expect(upload.mock.calls).toEqual([
    ['/data/b', `${home}/upload?name=b.mp4`, { Authorization: 'Bearer home-token' }],
    ['/data/b', `${moved}/upload?name=b.mp4`, { Authorization: 'Bearer home-token' }],
  ]);
  // The other server has no new address, so its own response counts.
  await expect(uploadPhoneFile(shared, other)).rejects.toMatchObject({ status: 503, message: 'HTTP 503' });
  expect(upload.mock.lastCall?.[2]).toEqual({ Authorization: 'Bearer other-token' });
  // So it does when the second try is cut off.
  upload.mockResolvedValueOnce({ status: 502, body: '{"error":"Disk full"}' }).mockRejectedValueOnce(new Error('cut'));
  // The first try gets 502, `/me` answers, and the second try rejects with "cut". The first
  // response is then the one reported, as it says more.
  await expect(uploadPhoneFile(shared, other)).rejects.toMatchObject({ status: 502, message: 'Disk full' });
  // With no new address, `/me` is asked before the retry. Its 502 now marks the server as away,
  // which replaces the 503 of the upload.
  isAway = true;
  await expect(uploadPhoneFile(shared, other)).rejects.toMatchObject({ away: other });
  // Clears the recorded calls but keeps the implementation, so the last check covers only the
  // unpaired server.
  upload.mockClear();
  await expect(uploadPhoneFile(shared, 'https://stranger.test')).rejects.toMatchObject({ status: 401 });
  expect(upload).not.toHaveBeenCalled();
  vi.doUnmock('~/core/native/files/shareIn');
});

test('a text response to a photo edit explains the failure', async () => {
  await startCore(pairedWithBoth(), () => ({ why: 'too_big' }));
  const { editPhoto } = await import('./photoEdit');
  // A 200 whose content isn't an image is a failure too, and its `why` becomes the message.
  await expect(editPhoto(file('a.jpg'), { preset: 'warm' }, home)).rejects.toMatchObject({
    status: 200,
    message: 'too_big',
    payload: { why: 'too_big' },
  });
});

test('a photo in a chat that the phone bridges is edited by the current server', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => ({ available: true }));
  const { editPhoto, fetchPhotoEditPresets } = await import('./photoEdit');
  expect(await fetchPhotoEditPresets(home, 'phone.ann')).toMatchObject({ available: true });
  // The JSON answer makes the edit reject. That is ignored, since only the requested addresses
  // matter here: neither may carry the session.
  await editPhoto(file('a.jpg'), { preset: 'warm' }, home, 'phone.ann').catch(() => {});
  expect(sent.map(({ to, path }) => to + path)).toEqual([
    `${home}/photo/edit/presets`,
    `${home}/photo/edit?preset=warm`,
  ]);
});

test('a practice video reports progress and is added on the server that provides practices', async () => {
  // Home is the current server, but its stored services place practices on the other one, so both
  // the upload and the `add` must go there.
  const services = [{ id: 'practice', routes: ['/practice'], server: { base: other } }];
  const stored = { ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) };
  let upload: object | number | Response | 'down' | 'silent' = { path: '/up/sun' };
  const { sent } = await startCore(stored, ({ path }) => (path.startsWith('/upload') ? upload : {}));
  const { uploadPracticeVideo } = await import('~/core/api/media/practice');
  const steps: number[] = [];
  const follow = (fraction: number) => void steps.push(fraction);

  await uploadPracticeVideo(file('sun.salute.mp4'), follow);
  expect(steps).toEqual([0.5, 1]);
  // The title is the file name without its last extension only, so "sun.salute.mp4" gives
  // "sun.salute".
  expect(sent).toMatchObject([
    { to: other, path: '/upload?name=sun.salute.mp4', token: 'other-token' },
    { to: other, path: '/practice', body: { action: 'add', upload: '/up/sun', title: 'sun.salute' } },
  ]);

  upload = Response.json({ error: 'Too long' }, { status: 413 });
  await expect(uploadPracticeVideo(file('.mp4'), follow)).rejects.toMatchObject({ status: 413, message: 'Too long' });
  upload = 'down';
  await expect(uploadPracticeVideo(file('a.mp4'), follow)).rejects.toMatchObject({
    message: 'The server could not be reached while sending the file.',
  });

  upload = 'silent';
  const stop = new AbortController();
  const stopped = uploadPracticeVideo(file('a.mp4'), follow, stop.signal);
  // The abort comes while the upload is pending, and must surface as an AbortError, not as an
  // unreachable server.
  stop.abort();
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError' });
});
