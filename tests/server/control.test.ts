import { expect, test } from 'vitest';
import { openControlPort } from './control';
import { sampleThread } from './fixtures';
import { StandIn } from './StandIn';

test('another program scripts a running server through its control port', async () => {
  const thread = sampleThread('Tides');
  const { session } = thread.row;
  const server = await new StandIn().add(thread).start();
  const control = await openControlPort(server);
  const send = (path: string, body: unknown) => fetch(control + path, { method: 'POST', body: JSON.stringify(body) });
  const log = () =>
    fetch(`${server.base}/conversation/log?session=${session}`, {
      headers: { authorization: `Bearer ${server.token}` },
    });

  await send('/faults', { path: '/conversation/log', times: 1, do: 503 });
  await send('/thread', { session, sealed: true });
  expect([(await log()).status, (await log()).status]).toEqual([503, 423]);
  await send('/thread', { session, sealed: false });
  expect((await log()).status).toBe(200);

  const seen = (await fetch(`${control}/requests`).then((answer) => answer.json())) as unknown[];
  expect(seen).toHaveLength(3);
  expect(seen[0]).toMatchObject({ method: 'GET', path: '/conversation/log', bearer: server.token });
  expect((await send('/push', { session: 'nobody' })).status).toBe(400);
  await server.stop();
});
