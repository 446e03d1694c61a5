import * as v from 'valibot';
import { refusalText } from '~/core/model/apiError';
import { publicRelayBase } from '~/core/model/buildSettings';
import { type Answer, readAnswer } from '~/core/net/request';
import { timedFetch } from '~/core/net/timedFetch';
import { expiryAfter } from '~/core/pairing/pair/waits';
import { isSafeBase, withoutSlash } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { idText, number, shownText, text } from '~/lib/data/fields';
import { readStored } from '~/lib/storage';
import { isPublicKey, newBoxKeys, openPairingBox, sealPairingBox } from './pairingBox';
import { keyHash, normalizeRelayCode, type RelayCode } from './relayCode';
import { clearRelayRequest, type RelayRequest, readRelayRequest } from './relayRequest';

/** A relay call that failed. Status 0 means that no answer came. */
export class RelayError extends Error {
  override readonly name = 'RelayError';

  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

function relayBase(): string {
  const own = withoutSlash(readStored('mivora.relayBase').trim());
  return /^https?:\/\//.test(own) && isSafeBase(own) ? own : publicRelayBase;
}

async function callRelay(method: string, path: string, body?: object) {
  const base = relayBase();
  const headers = body && { 'Content-Type': 'application/json' };
  const init: RequestInit = { method, headers, body: body && JSON.stringify(body), cache: 'no-store' };
  return timedFetch(base + path, { ...init, limitMs: 20_000 }).catch(() => {
    throw new RelayError(`could not reach ${base}`, 0);
  });
}

async function askRelay(method: string, path: string, body?: object) {
  const response = await callRelay(method, path, body);
  // What can't be read says nothing, such as a hotel's page or the "OK" of a relay: the status decides.
  const answer = await readAnswer(response).catch((): Answer => ({}));
  return { status: response.status, answer, why: refusalText(response, answer) };
}

const started = v.object({ id: idText, secret: v.string(), code: v.string(), expires_in: number });

/** Opens a request, replacing any earlier one. */
export async function startRelayRequest(device: string): Promise<RelayRequest> {
  const keys = await newBoxKeys();
  const { status, answer, why } = await askRelay('POST', '/api/pair/start', { pub: keys.pub, name: device });
  const taken = v.safeParse(started, answer);
  if ((status !== 200 && status !== 201) || !taken.success) throw new RelayError(why, status);
  const { id, secret, code, expires_in } = taken.output;
  return { relay: relayBase(), id, secret, code, expires: expiryAfter(expires_in), device, ...keys };
}

/** The result of one poll. On "pending" and "error", polling continues. */
export type RelayOutcome =
  | { status: 'pending' | 'lapsed' | 'denied' }
  | { status: 'error'; message: string }
  | { status: 'allowed'; base: string; code: string; serverName: string };

const allowed = v.object({ base: v.string(), code: v.string(), server_name: text });
const denied = v.object({ deny: v.literal(true) });

async function readBox(box: string, request: RelayRequest): Promise<RelayOutcome> {
  const answer = await openPairingBox(box, request).catch(() => undefined);
  if (answer === undefined) return { status: 'error', message: 'the answer could not be opened' };
  if (v.is(denied, answer)) return { status: 'denied' };
  const granted = v.safeParse(allowed, answer);
  if (!granted.success) return { status: 'error', message: 'the answer could not be read' };
  const { base, code, server_name: serverName } = granted.output;
  return { status: 'allowed', base, code, serverName };
}

/** Polls the request once. Never rejects. */
export async function pollRelayRequest(request: RelayRequest): Promise<RelayOutcome> {
  const path = `/api/pair/${encodeURIComponent(request.id)}?secret=${encodeURIComponent(request.secret)}`;
  const asked = await askRelay('GET', path).catch((error: Error) => error);
  if (asked instanceof Error) return { status: 'error', message: asked.message };
  const { status, answer, why } = asked;
  const isOver = status === 404 || status === 410 || (status === 202 && Date.now() > request.expires);
  if (status === 202 && !isOver) return { status: 'pending' };
  if (!isOver && (status !== 200 || typeof answer.box !== 'string')) return { status: 'error', message: why };
  // The user may have started a new request meanwhile.
  if (readRelayRequest()?.id === request.id) await clearRelayRequest();
  return isOver ? { status: 'lapsed' } : readBox(String(answer.box), request);
}

const found = v.object({ id: idText, pub: v.string(), name: shownText, created: number });

/** Another device's request, as the approving phone sees it. */
export interface RelayFound extends v.InferOutput<typeof found> {
  /** The device's link has named the key. Otherwise it may be the relay's own, to read the answer with. */
  isProven: boolean;
}

/** Looks a request up by the code that the new device shows. */
export async function findRelayRequest({ code, key }: RelayCode): Promise<RelayFound> {
  const { status, answer, why } = await askRelay('GET', `/api/pair/find?code=${normalizeRelayCode(code)}`);
  const request = v.safeParse(found, answer);
  if (status !== 200 || !request.success) throw new RelayError(why, status);
  const { pub } = request.output;
  if (!(await isPublicKey(pub))) throw new RelayError('that request has no usable key', 400);
  if (key !== undefined && key !== keyHash(pub)) throw new RelayError(translate('pairTv.otherKey'), 400);
  return { ...request.output, isProven: key !== undefined };
}

/** The phone's answer: the server and code to pair with, or a denial. */
type RelayAnswer = { base: string; code: string; server_name: string } | { deny: true };

export async function answerRelayRequest({ id, pub }: Pick<RelayFound, 'id' | 'pub'>, answer: RelayAnswer) {
  const box = await sealPairingBox(pub, answer);
  const response = await callRelay('PUT', `/api/pair/${encodeURIComponent(id)}`, { box });
  const { status } = response;
  // Only the status says whether the relay has taken it.
  if (status === 200 || status === 204) return;
  throw new RelayError(refusalText(response, await readAnswer(response)), status);
}
