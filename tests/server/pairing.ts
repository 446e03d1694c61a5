import { nowSeconds } from '~/lib/time';
import { Refusal } from './Refusal';
import { type Asked, get, type Loose, post, type Route } from './route';
import type { StandIn } from './StandIn';

interface JoinRequest {
  id: string;
  secret: string;
  code: string;
  name: unknown;
  kind: unknown;
  platform: unknown;
  asked_at: number;
  status: 'pending' | 'approved' | 'denied' | 'lapsed';
}

/** How the stand-in lets devices in, and who waits for it. */
export class Door {
  /** The identity providers whose accounts are taken. */
  accounts: Loose[] = [];
  takesRequests = false;
  /** A sign-in waits until it is approved, as a request does. */
  asksAdministrator = false;
  welcome: { title: string; text: string } | undefined;
  /** What a device hears of the account that it came in with: its name, user name and picture. */
  identity: { account?: string; username?: string; picture?: string } = {};
  readonly requests: JoinRequest[] = [];
  /** The credential is out of use until the next device is let in. */
  signedOut = false;

  ask({ name, kind, platform }: Loose): JoinRequest {
    const at = this.requests.length + 1;
    const request = { id: `request-${at}`, secret: `secret-${at}`, code: `K7Q2M${at}`, name, kind, platform };
    const waiting: JoinRequest = { ...request, asked_at: nowSeconds(), status: 'pending' };
    this.requests.push(waiting);
    return waiting;
  }

  find(wanted: (request: JoinRequest) => boolean): JoinRequest {
    const found = this.requests.find(wanted);
    if (!found) throw new Refusal(404, 'no such request');
    return found;
  }
}

function letIn(server: StandIn, device: unknown): Loose {
  server.door.signedOut = false;
  return {
    token: server.token,
    device_id: 'device-1',
    name: device,
    server: { name: server.name, base: server.base },
    server_id: `id-of-${server.name}`,
    enrol: true,
    ...server.door.identity,
    welcome: server.door.welcome,
  };
}

function pair(server: StandIn, { body }: Asked): Loose {
  if (body.code !== server.code) throw new Refusal(403, 'wrong, used or expired code');
  return letIn(server, body.device);
}

function enrol(server: StandIn, { body }: Asked): Loose {
  if (!server.door.asksAdministrator) return letIn(server, body.device);
  const { id, secret } = server.door.ask({ name: body.device });
  throw new Refusal(403, 'not enrolled', { code: 'not_enrolled', request: { id, secret } });
}

/** How a request stands, for the device that made it. */
function wait(server: StandIn, id: unknown, secret: unknown): Loose {
  const request = server.door.find((one) => one.id === id && one.secret === secret);
  if (request.status === 'denied') throw new Refusal(403, 'denied');
  if (request.status === 'lapsed') throw new Refusal(410, 'lapsed');
  return request.status === 'pending' ? { status: 'pending' } : { status: 'approved', ...letIn(server, request.name) };
}

function requestPairing(server: StandIn, { body }: Asked): Loose {
  if (!server.door.takesRequests) throw new Refusal(404, 'no such route');
  const { id, secret, code } = server.door.ask(body);
  const approve = `${server.base}/approve?id=${id}`;
  return { id, secret, code, approve, expires_in: 600, server: { name: server.name, base: server.base } };
}

const shown = ({ secret: _, ...request }: JoinRequest) => request;

function pending(server: StandIn, { query }: Asked): Loose {
  const id = query.get('id');
  const code = query.get('code');
  if (id || code) return { request: shown(server.door.find((one) => one.id === id || one.code === code)) };
  return { requests: server.door.requests.filter(({ status }) => status === 'pending').map(shown) };
}

const settle =
  (status: JoinRequest['status']) =>
  (server: StandIn, { body }: Asked): Loose => {
    const request = server.door.find(({ id }) => id === body.id);
    if (request.status === 'lapsed') throw new Refusal(410, 'lapsed');
    if (request.status !== 'pending') throw new Refusal(409, 'answered already');
    request.status = status;
    return {};
  };

function signOut(server: StandIn): Loose {
  server.door.signedOut = true;
  return {};
}

/** The ways in and out: those that a device without a credential takes, and those by which another lets it in. */
export const pairingRoutes: Route[] = [
  post('/pair', pair, true),
  get('/enrol', ({ door }) => ({ accounts: door.accounts, pair_request: door.takesRequests }), true),
  post('/enrol', enrol, true),
  post('/enrol/wait', (server, { body }) => wait(server, body.request, body.secret), true),
  post('/pair/request', requestPairing, true),
  post('/pair/wait', (server, { body }) => wait(server, body.id, body.secret), true),
  get('/pair/pending', pending),
  post('/pair/approve', settle('approved')),
  post('/pair/deny', settle('denied')),
  post('/me/signout', signOut),
];
