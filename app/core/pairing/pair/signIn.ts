import * as v from 'valibot';
import { isNative } from '~/core/device/bridge';
import { signInReturnPage } from '~/core/model/buildSettings';
import { openExternal } from '~/core/native/links';
import { revokeToken, signedOutKey } from '~/core/pairing/signOut';
import { deviceName } from '~/core/pairing/thisDevice';
import { readCurrentPairing } from '~/core/servers/pairingStore';
import { storedPairings } from '~/core/servers/pairings';
import { readSecure, writeSecure } from '~/core/servers/secureStorage';
import { isSafeBase, normalizeBase, withBasePath } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { toBase64Url } from '~/lib/data/base64';
import { filledText, flag, id, list, maybe, text } from '~/lib/data/fields';
import { sha256 } from '~/lib/data/sha256';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { postPairing } from './pair';
import type { NewPairing } from './storeAnswer';
import { PairError, pairRefusal, unpairedRequest } from './unpairedRequest';
import { type JoinWait, keepJoinPending } from './waits';

const pendingKey = 'mivora.chat.authPending';
const longestSignInMs = 900_000;

/** The page navigates to this URL, so script and insecure URLs are rejected. */
const signInPage = v.pipe(v.string(), v.regex(/^https?:\/\//i), v.check(isSafeBase));

const signInAccount = v.object({
  issuer: text,
  authorization_endpoint: signInPage,
  client_id: filledText,
  scopes: text,
  /** Where a new account is made. */
  signup: maybe(v.pipe(v.string(), v.startsWith('https://'))),
});

/** An identity provider that a server accepts. */
export type SignInAccount = v.InferOutput<typeof signInAccount>;

const enrolAnswer = v.object({ accounts: list(signInAccount), pair_request: flag });

/** The sign-in options a server offers to unknown devices. Throws if it is unreachable or at fault. */
export async function fetchEnrol(base: string, signal?: AbortSignal) {
  const answer = await unpairedRequest(base, '/enrol', undefined, signal);
  // Servers that take no accounts refuse the question; one that is at fault may take them.
  if (answer.status >= 500) throw pairRefusal(answer);
  return v.parse(enrolAnswer, answer.ok ? answer.body : {});
}

/** The identity providers a server accepts; empty if it is unreachable. */
export const fetchEnrolAccounts = (base: string): Promise<SignInAccount[]> =>
  fetchEnrol(base).then(
    ({ accounts }) => accounts,
    () => [],
  );

/** Whether a server accepts pairing requests from new devices. */
export const pairRequestOffered = (base: string, signal?: AbortSignal): Promise<boolean> =>
  fetchEnrol(base, signal).then(
    ({ pair_request }) => pair_request,
    () => false,
  );

const pendingSignIn = v.object({
  server: v.string(),
  issuer: text,
  verifier: v.string(),
  state: v.string(),
  redirect: v.fallback(v.string(), 'mivora://auth'),
  at: v.number(),
  /** The server that stays the current one. */
  keep: maybe(v.string()),
});

const randomText = (bytes: number) => toBase64Url(crypto.getRandomValues(new Uint8Array(bytes)));

/** The state tells the return page where to send the result. */
function newState(): string {
  if (isNative()) return randomText(16);
  const pairingPage = new URL(withBasePath('pairing'), location.href).href;
  return `${randomText(16)}~${toBase64Url(new TextEncoder().encode(pairingPage))}`;
}

/** Opens the provider's page: a browser navigates to it, the phone opens it externally. */
export async function showSignInPage(page: string): Promise<void> {
  if (isNative()) await openExternal(page);
  else location.assign(page);
}

/** Starts a sign-in and returns the provider's URL, which redirects to the pairing page with a code and the state. */
export async function startSignIn(base: string, account: SignInAccount, { keepCurrent = false } = {}): Promise<string> {
  const verifier = randomText(32);
  const state = newState();
  const redirect = isNative() ? 'mivora://auth' : signInReturnPage;
  const pending: v.InferOutput<typeof pendingSignIn> = {
    server: normalizeBase(base),
    issuer: account.issuer,
    verifier,
    state,
    redirect,
    at: Date.now(),
    keep: keepCurrent ? readCurrentPairing()?.server.base : undefined,
  };
  await writeSecure(pendingKey, JSON.stringify(pending));

  const page = new URL(account.authorization_endpoint);
  const query = {
    response_type: 'code',
    client_id: account.client_id,
    redirect_uri: redirect,
    scope: account.scopes || 'openid email profile',
    state,
    code_challenge: toBase64Url(await sha256(verifier)),
    code_challenge_method: 'S256',
    ...(readStored(signedOutKey) === '1' && { prompt: 'login' }),
  };
  for (const [key, value] of Object.entries(query)) page.searchParams.set(key, value);
  return page.href;
}

/** Thrown when a sign-in succeeded but an administrator must approve the account first. */
export class JoinPending extends Error {
  override readonly name = 'JoinPending';

  constructor(readonly join: JoinWait) {
    super('asked to join');
  }
}

const joinRequest = v.object({ request: v.object({ id, secret: v.string() }) });

/** Revokes the credentials that a new pairing has replaced. */
function signOutReplaced(before: ReturnType<typeof storedPairings>, { device_id }: NewPairing): void {
  const kept = storedPairings().map(({ token }) => token);
  for (const old of before) if (!kept.includes(old.token) && old.device_id !== device_id) void revokeToken(old);
}

/** The sign-in that began on this device and may still come back. */
function readPendingSignIn() {
  const pending = parseStored(readSecure(pendingKey), v.nullable(pendingSignIn), null);
  return pending && Date.now() - pending.at <= longestSignInMs ? pending : null;
}

/** The server to which the user was signing in when they left for the provider's page; empty if there is none. */
export const pendingSignInServer = () => readPendingSignIn()?.server ?? '';

/** Whether a provider's refusal can be meant for this device, and not just be in a link. It may come without a state. */
export function isSignInPending(state: string): boolean {
  const pending = readPendingSignIn();
  return pending !== null && ['', pending.state].includes(state);
}

/** Completes a sign-in with the provider's result. Throws `JoinPending` if an administrator must approve it. */
export async function finishSignIn(code: string, state: string, name = ''): Promise<NewPairing> {
  const device = name || (await deviceName());
  const pending = readPendingSignIn();
  // The pending one stays: any link can bring a state.
  if (pending?.state !== state) throw new PairError(translate('pairing.signInNotStartedHere'));
  void writeSecure(pendingKey, '');
  const { server, verifier, redirect, issuer, keep } = pending;
  const before = storedPairings();
  const body = { code, code_verifier: verifier, redirect_uri: redirect, issuer, device };
  try {
    const paired = await postPairing(server, '/enrol', body, { keepCurrent: keep !== undefined });
    writeStored(signedOutKey, '');
    signOutReplaced(before, paired);
    return paired;
  } catch (error) {
    const mayJoin = error instanceof PairError && error.code === 'not_enrolled';
    const asked = v.safeParse(joinRequest, mayJoin ? error.payload : undefined);
    if (!asked.success) throw error;
    const join = { base: server, ...asked.output.request, device, at: Date.now(), keep };
    await keepJoinPending(join);
    writeStored(signedOutKey, '');
    throw new JoinPending(join);
  }
}
