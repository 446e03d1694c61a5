import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Loose } from './route';
import { type Fault, readBody, type SeenRequest, StandIn, type StandInOptions } from './StandIn';

/** What one switch does with the stand-in; its answer is sent back as JSON. */
type Switch = (server: StandIn, body: Loose) => unknown;

const threadOf = (server: StandIn, { session }: Loose) => {
  const thread = server.threads.get(String(session));
  if (!thread) throw new Error(`There is no thread ${session}.`);
  return thread;
};

/** What a switch speaks of: a thread, or without a session what goes on beside the threads. */
const feedOf = (server: StandIn, body: Loose) => (body.session ? threadOf(server, body) : server.news);

const switches: Record<string, Switch> = {
  'GET /requests': (server): SeenRequest[] => server.requests,
  /** {path, times, do: "drop", "wait" or a status, body?}: what the next requests of a path get. */
  'POST /faults': (server, body) => void server.faults.push(body as unknown as Fault),
  /** {session?, event, data} */
  'POST /push': (server, body) => feedOf(server, body).push(String(body.event), body.data),
  /** {session?}: ends the streams. */
  'POST /end': (server, body) => feedOf(server, body).endStreams(),
  /** {session, silent?, sealed?, missing?} */
  'POST /thread': (server, { session, silent, sealed, missing }) => {
    const set = Object.entries({ silent, sealed, missing }).filter(([, value]) => value !== undefined);
    Object.assign(threadOf(server, { session }), Object.fromEntries(set));
  },
  /** {name, token, port}: another server, with the same threads. */
  'POST /servers': async (server, body) => {
    const other = await new StandIn(body as StandInOptions).add(...server.threads.values()).start();
    return { base: other.base, token: other.token, switches: await openSwitches(other) };
  },
};

/**
 * Lets another program script a stand-in that runs: by a port of its own, which only this machine reaches. Answers its
 * address.
 */
export async function openSwitches(server: StandIn, port = 0): Promise<string> {
  const panel = createServer(async (request, response) => {
    const turn = switches[`${request.method} ${request.url}`];
    try {
      if (!turn) throw new Error(`There is ${Object.keys(switches).join(', ')}.`);
      const answer = await turn(server, await readBody(request));
      response.end(JSON.stringify(answer ?? {}));
    } catch (error) {
      response.writeHead(400).end(JSON.stringify({ error: String(error) }));
    }
  });
  panel.unref().listen(port, '127.0.0.1');
  await once(panel, 'listening');
  return `http://127.0.0.1:${(panel.address() as AddressInfo).port}`;
}
