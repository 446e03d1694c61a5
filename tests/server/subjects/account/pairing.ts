/*
 * Lets a new device in by a code, by a sign-in or by a request to an already paired device. A code
 * is answered at once, a sign-in at once or after approval, and a request only after approval.
 * What must wait goes into one shared list: the new device polls it with its id and secret, while
 * an administrator's device reads it and decides. `grant` builds the successful answer in all
 * these cases. Entries stay in the list after a decision, so that the next poll can find the
 * outcome.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { type Device, firstDeviceId } from '../devices/DeviceRegistry';
import { appLink, devices, expiryIn } from '../devices/devices';

interface JoinRequest {
  id: string;
  secret: string;
  code: string;
  name: unknown;
  kind: unknown;
  platform: unknown;
  asked_at: number;
  status: 'pending' | 'approved' | 'denied' | 'lapsed';
  /** The device that an approval on another device made of it. */
  device?: Device;
}

class PairingState {
  /** The identity providers that the server accepts. */
  accounts: Json[] = [];
  /** Whether a new device may ask a paired one for approval. */
  acceptsRequests = false;
  /** Whether a sign-in waits for an administrator's approval. */
  needsApproval = false;
  welcome: { title: string; text: string } | undefined;
  /** The account details that a newly paired device gets. */
  identity: { account?: string; username?: string; picture?: string } = {};
  readonly requests: JoinRequest[] = [];

  constructor(private readonly server: StandIn) {}

  /**
   * Numbers the id, secret and code by the length of the list, so a test can predict them: the
   * first request gets `request-1`, `secret-1` and `K7Q2M1`. Removing entries would make later
   * numbers repeat.
   */
  addRequest({ name, kind, platform }: Json): JoinRequest {
    const n = this.requests.length + 1;
    const ids = { id: `request-${n}`, secret: `secret-${n}`, code: `K7Q2M${n}` };
    const request: JoinRequest = { ...ids, name, kind, platform, asked_at: nowSeconds(), status: 'pending' };
    this.requests.push(request);
    return request;
  }

  find(matches: (request: JoinRequest) => boolean): JoinRequest {
    const found = this.requests.find(matches);
    if (!found) throw new HttpError(404, 'no such request');
    return found;
  }

  /** The answer that pairs a device: the server's first one, unless it has a record of its own. */
  grant(device: unknown, own?: Device): Json {
    const { name, base, token } = this.server;
    // Without a record of its own, the device takes over the server's token, so pairing also ends
    // the signed-out state that `/me/signout` sets.
    if (!own) this.server.signedOut = false;
    return {
      token: own?.token ?? token,
      device_id: own?.id ?? firstDeviceId,
      name: own?.name ?? device,
      server: { name, base },
      server_id: `id-of-${name}`,
      enrol: own?.enrol ?? true,
      ...this.identity,
      welcome: this.welcome,
    };
  }

  /** The status of a request, for the device that made it. */
  poll(id: unknown, secret: unknown): Json {
    // Both must match, so a wrong secret gets the same 404 as an unknown id.
    const { status, name, device } = this.find((one) => one.id === id && one.secret === secret);
    if (status === 'denied') throw new HttpError(403, 'denied');
    if (status === 'lapsed') throw new HttpError(410, 'lapsed');
    return status === 'pending' ? { status } : { status, ...this.grant(name, device) };
  }

  decide(id: unknown, status: 'approved' | 'denied'): JoinRequest {
    const request = this.find((one) => one.id === id);
    // Must come before the next check: a lapsed request is not pending either, and would get 409
    // instead of 410.
    if (request.status === 'lapsed') throw new HttpError(410, 'lapsed');
    if (request.status !== 'pending') throw new HttpError(409, 'answered already');
    request.status = status;
    return request;
  }
}

/**
 * Strips what only the asking device may see. The device goes too, because after an approval it
 * holds the new token, and a lookup by id or code also finds answered requests.
 */
const withoutSecret = ({ secret: _secret, device: _device, ...request }: JoinRequest) => request;

/** The routes of a device that has no token yet. */
const publicRoutes = (state: PairingState, server: StandIn) => [
  post('/pair', ({ body }) => {
    // A code from the device registry comes first and brings a record of its own. Otherwise only
    // the server's own code is accepted, and it pairs as the first device.
    const device = server.state(devices).redeem(body.code);
    if (!device && body.code !== server.code) throw new HttpError(403, 'wrong, used or expired code');
    return state.grant(body.device, device);
  }),
  get('/enrol', () => ({ accounts: state.accounts, pair_request: state.acceptsRequests })),
  post('/enrol', ({ body }) => {
    if (!state.needsApproval) return state.grant(body.device);
    // Stored before the 403 is thrown, since that error carries the id and secret with which the
    // device polls `/enrol/wait`.
    const { id, secret } = state.addRequest({ name: body.device });
    throw new HttpError(403, 'not enrolled', { code: 'not_enrolled', request: { id, secret } });
  }),
  post('/enrol/wait', ({ body }) => state.poll(body.request, body.secret)),
  post('/pair/request', (request) => {
    if (!state.acceptsRequests) throw new HttpError(404, 'no such route');
    const { id, secret, code } = state.addRequest(request.body);
    const { name, base } = server;
    const approve = appLink(request, server, '/approve', { pair: id, code });
    return { id, secret, code, approve, expires_in: 600, server: { name, base } };
  }),
  post('/pair/wait', ({ body }) => state.poll(body.id, body.secret)),
];

/** How a paired device lets others in. */
const approvalRoutes = (state: PairingState, server: StandIn) => [
  get('/pair/pending', ({ query }) => {
    // The code may be typed with a hyphen: `K7Q-2M1` is looked up as `K7Q2M1`.
    const [id, code] = [query.get('id'), query.get('code')?.replace('-', '')];
    if (id || code) return { request: withoutSecret(state.find((one) => one.id === id || one.code === code)) };
    return { requests: state.requests.filter(({ status }) => status === 'pending').map(withoutSecret) };
  }),
  post('/pair/approve', ({ body }) => {
    // Throws unless the request is still pending, so it has to run before the device is added; a
    // second approval then makes no second device.
    const request = state.decide(body.id, 'approved');
    const device = { name: String(request.name), kind: String(request.kind ?? ''), role: String(body.role) };
    request.device = server.state(devices).add({ ...device, expires_at: expiryIn(body.expires_at) });
  }),
  post('/pair/deny', ({ body }) => void state.decide(body.id, 'denied')),
];

/** Pairing by code, by account, and by another device's approval. */
export const pairing = defineSubject({
  state: (server) => new PairingState(server),
  routes: (state, server) => [
    ...publicRoutes(state, server).map((route) => ({ ...route, public: true })),
    ...approvalRoutes(state, server).map((route) => ({ ...route, adminOnly: true })),
  ],
  samples(state) {
    state.acceptsRequests = true;
    const request = state.addRequest({ name: 'Bedroom TV', kind: 'tv', platform: 'android' });
    // `JoinRequest` lacks these two fields, but `withoutSecret` passes on whatever it does not
    // strip, so `/pair/pending` includes them.
    Object.assign(request, { suggested_role: 'guest', from_ip: '192.168.1.57' });
  },
});
