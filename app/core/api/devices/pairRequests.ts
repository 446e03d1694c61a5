import * as v from 'valibot';
import { get, post, rawAnswer } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { list, maybe, number, text, texts } from '~/lib/data/fields';

const pairCode = v.object({
  ...texts('code', 'name'),
  /** Seconds since the epoch. */
  expires: number,
  /** The link that pairs a device which opens it. */
  links: v.fallback(v.object({ app: text }), { app: '' }),
  /** The server that the code pairs with. */
  server: maybe(v.object(texts('base', 'name'))),
});
export type PairCode = v.InferOutput<typeof pairCode>;

/** A code that pairs a new device. `enrol` lets that device pair others. */
export const makePairCode = (device: string, enrol: boolean, server?: string | null, expiresAt?: number) =>
  post('/devices/code', { device, enrol, expires_at: expiresAt }, pairCode, { at: server ?? undefined });

const pairRequest = v.object({
  id: v.string(),
  ...texts('name', 'kind', 'platform', 'from_ip', 'code', 'suggested_role'),
  asked_at: number,
  /** "pending" while waiting, "lapsed" if nobody responded in time. */
  status: v.fallback(v.string(), 'pending'),
});

/** A device's request to be paired. */
export type PairRequest = v.InferOutput<typeof pairRequest>;

/** One request by its id or by the code that its device shows; 404 where there is none. */
export const fetchPairRequest = (which: { id: string } | { code: string }, server?: string | null) => {
  const answer = v.object({ request: maybe(pairRequest) });
  return get(withQuery('/pair/pending', which), answer, { at: server ?? undefined });
};

/** All pending requests. 403, 404 and 405 mean that this device may not see them. */
export const fetchPairRequests = (signal?: AbortSignal) =>
  get('/pair/pending', v.object({ requests: list(pairRequest) }), signal);

export const approvePairRequest = (id: string, role: 'member' | 'guest', server?: string | null, expiresAt?: number) =>
  post('/pair/approve', { id, role, expires_at: expiresAt }, rawAnswer, { at: server ?? undefined });

export const denyPairRequest = (id: string, server?: string | null) =>
  post('/pair/deny', { id }, rawAnswer, { at: server ?? undefined });
