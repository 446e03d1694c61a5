import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Json } from './http/answers';
import { readRequest } from './http/requests';
import { type Fault, StandIn, type StandInOptions } from './StandIn';

/** Its result is sent back as JSON. */
type Command = (server: StandIn, body: Json) => unknown;

const threadOf = (server: StandIn, { session }: Json) => {
  const thread = server.threads.get(String(session));
  if (!thread) throw new Error(`There is no thread ${session}.`);
  return thread;
};

/** The thread's feed or, without a session, all feeds of `/sessions/events`. */
const feedsOf = (server: StandIn, body: Json) => (body.session ? [threadOf(server, body)] : server.feeds.values());

const commands: Record<string, Command> = {
  'GET /requests': (server) => server.requests.map(({ raw: _, ...request }) => request),
  /** A `Fault`: what the next requests of a path get. */
  'POST /faults': (server, body) => void server.faults.push(body as unknown as Fault),
  /** {session?, event, data} */
  'POST /push': (server, body) => {
    for (const feed of feedsOf(server, body)) feed.push(String(body.event), body.data);
  },
  /** {session?}: ends the streams. */
  'POST /end': (server, body) => {
    for (const feed of feedsOf(server, body)) feed.endStreams();
  },
  /** {session, silent?, sealed?, missing?} */
  'POST /thread': (server, { session, silent, sealed, missing }) => {
    const changes = Object.entries({ silent, sealed, missing }).filter(([, value]) => value !== undefined);
    Object.assign(threadOf(server, { session }), Object.fromEntries(changes));
  },
  /** {role: "admin", "member" or "guest"} */
  'POST /role': (server, { role }) => void Object.assign(server, { role }),
  /** {name, token, port}: starts another server with the same threads. */
  'POST /servers': async (server, body) => {
    const other = new StandIn(body as StandInOptions);
    // Not `add`, which would move the threads' reply hooks to the new server.
    for (const [session, thread] of server.threads) other.threads.set(session, thread);
    await other.start();
    return { base: other.base, token: other.token, control: await openControlPort(other) };
  },
};

/** Lets another program on this machine script a running stand-in over HTTP. Returns the address. */
export async function openControlPort(server: StandIn, port = 0): Promise<string> {
  const control = createServer(async (request, response) => {
    const command = commands[`${request.method} ${request.url}`];
    try {
      if (!command) throw new Error(`The commands are ${Object.keys(commands).join(', ')}.`);
      const answer = await command(server, (await readRequest(request)).body);
      response.end(JSON.stringify(answer ?? {}));
    } catch (error) {
      response.writeHead(400).end(JSON.stringify({ error: String(error) }));
    }
  });
  control.unref().listen(port, '127.0.0.1');
  await once(control, 'listening');
  return `http://127.0.0.1:${(control.address() as AddressInfo).port}`;
}
