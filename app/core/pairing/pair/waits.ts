import * as v from 'valibot';
import { tailnetDomain } from '~/core/model/buildSettings';
import { detectDeviceKind, deviceName, platformName } from '~/core/pairing/thisDevice';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { readSecure, type SecureKey, writeSecure } from '~/core/servers/secureStorage';
import { normalizeBase, parseUrl } from '~/core/servers/serverBase';
import { id, maybe, number, text } from '~/lib/data/fields';
import { parseStored } from '~/lib/store';
import { linkForOthers, reachableBase } from './ownAddress';
import { type NewPairing, pairingAnswer, storePairingAnswer } from './storeAnswer';
import { pairRefusal, unpairedRequest } from './unpairedRequest';

/** The fields shared by both kinds of request, including the secret used to poll for the result. */
const request = v.object({
  base: v.string(),
  id,
  secret: v.string(),
  /** The name that this device gave itself. */
  device: text,
  /** The server that stays the current one. */
  keep: maybe(v.string()),
});

const joinWait = v.object({ ...request.entries, at: number });
/** A sign-in that an administrator must approve. */
export type JoinWait = v.InferOutput<typeof joinWait>;

const pairAsk = v.object({
  ...request.entries,
  /** What this device shows to whoever approves. */
  code: v.string(),
  /** The address at which it is approved; may be empty. */
  approve: text,
  /** In ms since the epoch. */
  expires: number,
  serverName: text,
});
/** This device's request to be approved by another one. */
export type PairAsk = v.InferOutput<typeof pairAsk>;

const joinKey = 'mivora.chat.joinPending';
const askKey = 'mivora.chat.pairAsk';

export const readJoinPending = () => parseStored(readSecure(joinKey), v.nullable(joinWait), null);
export const keepJoinPending = (join: JoinWait) => writeSecure(joinKey, JSON.stringify(join));
export const clearJoinPending = () => writeSecure(joinKey, '');

export const readPairAsk = () => parseStored(readSecure(askKey), v.nullable(pairAsk), null);
export const keepPairAsk = (ask: PairAsk) => writeSecure(askKey, JSON.stringify(ask));
export const clearPairAsk = () => writeSecure(askKey, '');

const asked = v.object({
  id,
  secret: v.string(),
  code: text,
  approve: text,
  expires_in: number,
  server: v.fallback(v.object({ name: text, base: text }), { name: '', base: '' }),
});

const standardSeconds = 600;

/** The expiry time (ms since the epoch) of a request that is valid for the given seconds. */
export const expiryAfter = (seconds: number) => Date.now() + Math.max(0, seconds || standardSeconds) * 1_000;

/** Whether an address can be reached from anywhere. */
function isPublic(address: string): boolean {
  const url = parseUrl(address);
  const isName = /\./.test(url?.hostname ?? '') && /[^\d.]/.test(url?.hostname ?? '');
  return url?.protocol === 'https:' && isName && !url.hostname.endsWith(`.${tailnetDomain}`);
}

/** Requests a pairing; someone with a paired device then approves the code. */
export async function requestPairing(server: string, { device = '', keepCurrent = false } = {}): Promise<PairAsk> {
  const asking = normalizeBase(server);
  const name = device || (await deviceName());
  const about = { name, platform: platformName(navigator.userAgent).toLowerCase(), kind: await detectDeviceKind() };
  const answer = await unpairedRequest(asking, '/pair/request', about);
  const taken = v.safeParse(asked, answer.body);
  if (!answer.ok || answer.body.ok !== true || !taken.success) throw pairRefusal(answer);

  const { id, secret, code, approve, expires_in, server: responder } = taken.output;
  // The approving phone may be on another network; the public address works for both.
  const base = isPublic(responder.base) ? await reachableBase(responder.base, asking) : asking;
  const link = linkForOthers(approve, responder.base, asking);
  return {
    base,
    id,
    secret,
    code,
    approve: base === asking || link.startsWith(base) ? link : link.replace(/^https?:\/\/[^/]+/i, () => base),
    expires: expiryAfter(expires_in),
    serverName: responder.name,
    device: name,
    keep: keepCurrent ? readCurrentPairing()?.server.base : undefined,
  };
}

const endings = { 403: 'denied', 410: 'lapsed', 404: 'unknown' } as const;

/** The result of one poll. "pending", "limited" and "error" mean poll again. */
export type WaitOutcome =
  | { status: 'allowed' | 'approved'; device: NewPairing }
  | { status: 'pending' | 'limited' | (typeof endings)[keyof typeof endings] }
  | { status: 'error'; message: string };

interface Question {
  key: SecureKey;
  path: string;
  body: object;
  granted: 'allowed' | 'approved';
}

async function askAbout(
  { id, base, device, keep }: v.InferOutput<typeof request>,
  { key, path, body, granted }: Question,
): Promise<WaitOutcome> {
  const answer = await unpairedRequest(base, path, body).catch((error: Error) => error);
  // The user may have cancelled or restarted during the request.
  if (parseStored(readSecure(key), v.nullable(request), null)?.id !== id) return { status: 'unknown' };
  if (answer instanceof Error) return { status: 'error', message: answer.message };

  const { ok, status, why } = answer;
  const pairing = v.safeParse(pairingAnswer, answer.body);
  const isGranted = granted === 'approved' ? answer.body.status === granted : answer.body.ok === true;
  if (ok && isGranted && pairing.success) {
    await writeSecure(key, '');
    const paired = await storePairingAnswer(pairing.output, { base, device, keepCurrent: keep !== undefined });
    return { status: granted, device: paired };
  }
  if (ok && answer.body.status === 'pending') return { status: 'pending' };
  if (status === 429 && granted === 'approved') return { status: 'limited' };
  const ending = endings[status as keyof typeof endings];
  if (!ending) return { status: 'error', message: why };
  await writeSecure(key, '');
  return { status: ending };
}

/** Polls once for an administrator's decision. Rejects if the pairing was granted but can't be stored. */
export const waitForJoin = (join: JoinWait) =>
  askAbout(join, {
    key: joinKey,
    path: '/enrol/wait',
    body: { request: join.id, secret: join.secret },
    granted: 'allowed',
  });

/** Polls once for another device's approval. Rejects if the pairing was granted but can't be stored. */
export const waitForPairing = (ask: PairAsk) =>
  askAbout(ask, { key: askKey, path: '/pair/wait', body: { id: ask.id, secret: ask.secret }, granted: 'approved' });
