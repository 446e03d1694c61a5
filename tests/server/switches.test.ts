import { expect, test } from 'vitest';
import { StandIn } from './StandIn';
import { sampleThread } from './samples';
import { openSwitches } from './switches';

test('another program scripts a running server by its switches', async () => {
  const thread = sampleThread('Tides');
  const { session } = thread.row;
  const server = await new StandIn().add(thread).start();
  const panel = await openSwitches(server);
  const turn = (path: string, body: unknown) => fetch(panel + path, { method: 'POST', body: JSON.stringify(body) });
  const log = () =>
    fetch(`${server.base}/conversation/log?session=${session}`, {
      headers: { authorization: `Bearer ${server.token}` },
    });

  await turn('/faults', { path: '/conversation/log', times: 1, do: 503 });
  await turn('/thread', { session, sealed: true });
  // The two requests run one after the other: the first uses up the single fault and gets 503, the
  // second meets the seal and gets 423.
  expect([(await log()).status, (await log()).status]).toEqual([503, 423]);
  await turn('/thread', { session, sealed: false });
  expect((await log()).status).toBe(200);

  const seen = (await fetch(`${panel}/requests`).then((answer) => answer.json())) as unknown[];
  // Only the three calls of `log` count, since the switches listen on a port of their own.
  expect(seen).toHaveLength(3);
  expect(seen[0]).toMatchObject({ method: 'GET', path: '/conversation/log', bearer: server.token });
  // An unknown session makes the switch throw, which the panel answers with 400.
  expect((await turn('/push', { session: 'nobody' })).status).toBe(400);
  await server.stop();
});
