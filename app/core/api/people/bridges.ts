import * as v from 'valibot';
import { readBlob } from '~/core/api/raw';
import { ApiError } from '~/core/model/apiError';
import { type CallOptions, encoded, get, post, rawAnswer, recordAfter, slow } from '~/core/net/call';
import { flag, type Id, id, idText, list, maybe, text, texts } from '~/lib/data/fields';

const login = v.object({
  id: idText,
  ...texts('name', 'state', 'message', 'error'),
  since: maybe(v.number()),
  profile: maybe(v.object(texts('name', 'username', 'phone', 'email', 'avatar', 'signed_in_with'))),
});
export type BridgeLogin = v.InferOutput<typeof login>;

const bridge = v.object({
  id: idText,
  ...texts('name', 'network', 'icon', 'error'),
  reachable: flag,
  /** The ways to sign in, the main one first. */
  flows: list(v.object({ id, ...texts('name', 'description') })),
  logins: list(login),
  /** Values that must be given once before anybody can sign in. */
  setup: maybe(
    v.object({
      needed: flag,
      ...texts('instructions', 'url'),
      fields: list(v.object({ id: idText, ...texts('name', 'pattern') })),
    }),
  ),
});

/** What connects the server to one messaging network. */
export type Bridge = v.InferOutput<typeof bridge>;
export type BridgeFlow = Bridge['flows'][number];

/** 404: the server has none; 403: this device is not its owner's. */
export const fetchBridges = (options?: CallOptions) => get('/bridges', v.object({ bridges: list(bridge) }), options);

export const fetchBridgeImage = (path: string, signal: AbortSignal, server: string) => readBlob(path, signal, server);

const inputField = v.object({
  id: idText,
  ...texts('type', 'name', 'description', 'pattern', 'default_value'),
  options: list(v.string()),
});
export type LoginField = v.InferOutput<typeof inputField>;

const cookieField = v.object({
  id: idText,
  required: flag,
  pattern: text,
  sources: list(v.object(texts('type', 'name'))),
});

const step = v.object({
  /** "user_input", "display_and_wait", "cookies" or "complete"; the field of that name holds the details. */
  type: text,
  step_id: v.fallback(id, ''),
  txn_id: v.fallback(id, ''),
  instructions: text,
  user_input: maybe(v.object({ fields: list(inputField) })),
  display_and_wait: maybe(v.object(texts('type', 'data', 'image_url'))),
  cookies: maybe(
    v.object({ ...texts('url', 'user_agent', 'extract_js', 'wait_for_url_pattern'), fields: list(cookieField) }),
  ),
});
export type LoginStep = v.InferOutput<typeof step>;

const loginProcess = v.object({
  id: idText,
  ...texts('status', 'error', 'open_url'),
  step: maybe(step),
});

/** A sign-in in progress. */
export type LoginProcess = v.InferOutput<typeof loginProcess>;

const running = v.object({ login: loginProcess });
const moved = v.object({ login: maybe(loginProcess) });

/** The networks replace a code to scan every 20 s, so a lost poll must not hold up the next one for long. */
const pollLimitMs = 8_000;

/** The calls of one sign-in to a bridge of a server. */
export function bridgeLoginCalls(bridge: string, flow: Id, server: string) {
  const fetch = (login: string) =>
    get(encoded`/bridges/${bridge}/login/${login}`, running, { server, limitMs: pollLimitMs });
  return {
    start: () => post(encoded`/bridges/${bridge}/login`, { flow }, running, { ...slow, server }),
    /** 404 once the server no longer knows it. */
    fetch,
    /** Answers a step. A 409 whose payload has `login` carries the step to show again. */
    submit: async (login: string, txnId: Id, values: Record<string, string>) => {
      const path = encoded`/bridges/${bridge}/login/${login}/step`;
      const next = await post(path, { txn_id: txnId, values }, moved, { ...slow, server });
      return next.login ? { login: next.login } : fetch(login);
    },
    cancel: (login: string) => post(encoded`/bridges/${bridge}/login/${login}/cancel`, {}, rawAnswer, { server }),
  };
}

/** Where a sign-in stands now, if a step was refused because it had moved on. */
export const movedOnLogin = (error: unknown) =>
  error instanceof ApiError && error.status === 409 ? v.parse(moved, error.payload).login : undefined;

const after = v.object({ bridge: maybe(bridge) });

export const logoutBridge = (bridge: string, login: string, server: string) =>
  post(encoded`/bridges/${bridge}/logout/${login}`, {}, after, { ...slow, server });

export const setupBridge = (bridge: string, values: Record<string, string>, server: string) =>
  recordAfter(
    post(encoded`/bridges/${bridge}/setup`, { values }, after, { ...slow, server }),
    (answer) => answer.bridge,
    async () => ({ bridge: (await fetchBridges({ server })).bridges.find(({ id }) => id === bridge) }),
    ({ bridge }) => ({ bridge: bridge && { ...bridge, setup: bridge.setup && { ...bridge.setup, needed: false } } }),
  );
