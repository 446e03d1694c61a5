import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, withQuery } from '~/core/net/call';
import { filledText, type Id, id, list, maybe, number, shownText, text, texts } from '~/lib/data/fields';

/** Somebody waits with the other device in hand. */
const limitMs = 15_000;

const pairCode = v.object({
  code: filledText,
  name: text,
  /** Seconds since the epoch. */
  expires: number,
  /** The link that pairs a device which opens it. */
  links: v.fallback(v.object({ app: text }), { app: '' }),
  /** The server that the code pairs with. */
  server: maybe(v.object(texts('base', 'name'))),
});
export type PairCode = v.InferOutput<typeof pairCode>;

interface NewDevice {
  device: string;
  /** It may pair others. */
  enrol: boolean;
  /** In seconds; absent for never. */
  expires_at?: number;
}

/** A code that pairs a new device. */
export const makePairCode = (device: NewDevice, options: ChangeOptions) =>
  post('/devices/code', device, pairCode, { limitMs, ...options });

const pairRequest = v.object({
  id,
  name: shownText,
  kind: shownText,
  platform: shownText,
  ...texts('from_ip', 'code', 'suggested_role'),
  asked_at: number,
  /** "pending" while waiting, "lapsed" if nobody responded in time. */
  status: v.fallback(v.string(), 'pending'),
});

/** A device's request to be paired. */
export type PairRequest = v.InferOutput<typeof pairRequest>;

/** One request by its id or by the code that its device shows; 404 where there is none. */
export const fetchPairRequest = (which: { id: Id } | { code: string }, options?: CallOptions) =>
  get(withQuery('/pair/pending', which), v.object({ request: maybe(pairRequest) }), options);

/** All pending requests. 403, 404 and 405 mean that this device may not see them. */
export const fetchPairRequests = (options?: CallOptions) =>
  get('/pair/pending', v.object({ requests: list(pairRequest) }), options);

interface Approval {
  id: Id;
  role: 'member' | 'guest';
  /** In seconds; absent for never. */
  expires_at?: number;
}

export const approvePairRequest = (approval: Approval, options: ChangeOptions) =>
  post('/pair/approve', approval, rawAnswer, { limitMs, ...options });

export const denyPairRequest = (id: Id, options: ChangeOptions) =>
  post('/pair/deny', { id }, rawAnswer, { limitMs, ...options });
