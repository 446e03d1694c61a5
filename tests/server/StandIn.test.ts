import { expect, onTestFinished, test } from 'vitest';
import { sampleThread } from './fixtures';
import { get, put } from './http/route';
import { sampleSound } from './media';
import { StandIn } from './StandIn';
import { sampleServer, secondSampleServer } from './samples';

async function start(server = new StandIn()) {
  await server.start(0);
  onTestFinished(() => server.stop());
  const request = (path: string, init: RequestInit = {}) =>
    fetch(server.base + path, { ...init, headers: { authorization: `Bearer ${server.token}`, ...init.headers } });
  return { server, request };
}

test('no two subjects serve the same route', () => {
  const names = new StandIn().routes
    .filter(({ addsFields }) => !addsFields)
    .map(({ method, path, withQuery }) => `${method} ${path} ${withQuery ?? ''}`);
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([]);
});

test('both sample servers start, and share no thread', async () => {
  const first = await start(sampleServer());
  const second = await start(secondSampleServer());
  expect([...second.server.threads.keys()].filter((session) => first.server.threads.has(session))).toEqual([]);
  for (const { request } of [first, second]) expect((await request('/dashboard')).status).toBe(200);
});

test('after an answer, the agents of the samples go on, and their recaps say so', async () => {
  for (const sample of [sampleServer(), secondSampleServer()]) {
    const { server, request } = await start(sample);
    server.wordMs = 1;
    const asking = [...server.threads.values()].filter(({ approval }) => approval);
    const before = asking.map(({ row }) => row.recap);
    for (const { row, approval } of asking) {
      const answer = { session: row.session, key: approval?.key, choice: 1 };
      await request('/session/answer', { method: 'POST', body: JSON.stringify(answer) });
    }
    await expect.poll(() => asking.filter(({ row }, at) => row.recap === before[at])).toEqual([]);
  }
});

test('routes take uploads, check the role, add fields and serve ranges', async () => {
  const { server, request } = await start();
  const sound = sampleSound('tune');
  server.routes.push(
    put('/test/*path', ({ params, raw }) => ({ path: params.path, size: raw.length }), { adminOnly: true }),
    get('/test/sound', () => sound),
    get('/me', () => ({ extra: 1 }), { addsFields: true }),
  );
  const upload = () => request('/test/a/b%20c.bin', { method: 'PUT', body: new Uint8Array([0, 255, 7]) });
  expect(await (await upload()).json()).toEqual({ ok: true, path: 'a/b c.bin', size: 3 });
  server.role = 'member';
  expect((await upload()).status).toBe(403);
  expect(await (await request('/me')).json()).toMatchObject({ role: 'member', extra: 1 });
  const part = await request('/test/sound', { headers: { range: 'bytes=8-11' } });
  expect([part.status, await part.text()]).toEqual([206, 'WAVE']);
});

test('a held request takes effect at once and is answered on release', async () => {
  const thread = sampleThread('Tides');
  const { server, request } = await start(new StandIn().add(thread));
  const replies: unknown[] = [];
  thread.onReply = (reply) => replies.push(reply.parts[0]?.text);
  const release = server.hold('/reply');
  const answer = request('/reply', {
    method: 'POST',
    body: JSON.stringify({ session: thread.row.session, text: 'Hi' }),
  });
  await expect.poll(() => replies, { timeout: 5_000 }).toEqual(['You said: Hi']);
  expect(await Promise.race([answer, 'held'])).toBe('held');
  release();
  expect((await answer).status).toBe(200);
});

test('an answer that comes late is of the time when it was worked out', async () => {
  const { server, request } = await start();
  const state = { songs: [{ title: 'Tides' }] };
  server.routes.push(get('/test/songs', () => state));
  const release = server.hold('/test/songs');
  const answer = request('/test/songs');
  await expect.poll(() => server.seen('/test/songs').length).toBe(1);
  state.songs.push({ title: 'Boats' });
  release();
  expect(await (await answer).json()).toEqual({ ok: true, songs: [{ title: 'Tides' }] });
});
