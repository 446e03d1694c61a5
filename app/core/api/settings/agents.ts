import * as v from 'valibot';
import {
  type CallOptions,
  type ChangeOptions,
  get,
  post,
  quickChange,
  rawAnswer,
  save,
  slowRead,
  withQuery,
} from '~/core/api/call';
import { pane } from '~/core/api/server/serverSetup';
import {
  filledText,
  flag,
  flags,
  given,
  list,
  maybe,
  maybeNumbers,
  number,
  record,
  text,
  texts,
} from '~/lib/data/fields';

const agentSettings = v.object({
  /** The default agent for new chats, and the folders that override it. */
  effective: text,
  folders: record(v.string()),
});

export const fetchAgentSettings = (options?: CallOptions) => get('/settings/agent', agentSettings, options);
export const saveDefaultAgent = (agent: string, options: ChangeOptions) =>
  save('/settings/agent', { agent }, v.object({ effective: v.fallback(filledText, agent) }), options);

const harness = v.object({
  name: v.string(),
  /** The name of a further login; empty for the agent's own. */
  profile: text,
  present: flag,
  ...texts('version', 'auth', 'account', 'installed_action'),
  /** What can be done here: "install", "login", "logout". */
  actions: list(v.string()),
  /** The agent can have further logins. */
  profiles: given,
  /** Providers whose API keys unlock free models. The keys themselves are never returned. */
  api_keys: list(v.object({ id: v.string(), ...texts('name', 'signup'), set: flag })),
});

/** One login of one coding agent on the server. */
export type HarnessEntry = v.InferOutput<typeof harness>;

export const fetchHarnesses = (options?: CallOptions) =>
  get('/harnesses', v.object({ agents: list(harness) }), options);

const login = (agent: string, profile: string) => ({ agent, profile: profile || undefined });

/** Installs (or updates) an agent or signs it in, in a terminal of the server that can be watched. */
export const runHarnessAction = (agent: string, action: 'install' | 'login', profile = '', options: ChangeOptions) =>
  post('/harnesses/run', { ...login(agent, profile), action }, v.object({ pane }), options);

export const addHarnessProfile = (agent: string, name: string, options: ChangeOptions) =>
  post('/harnesses/profiles', { agent, name }, rawAnswer, quickChange(options));
export const removeHarnessProfile = (agent: string, name: string, options: ChangeOptions) =>
  save('/harnesses/profiles/remove', { agent, name }, rawAnswer, quickChange(options));

const update = v.object({
  name: v.string(),
  latest: text,
  /** Missing where that is not known. */ behind: maybe(v.boolean()),
});
export type HarnessUpdate = v.InferOutput<typeof update>;

export const fetchHarnessUpdates = (refresh = false, options?: CallOptions) =>
  get(
    withQuery('/harnesses/updates', { refresh: refresh && 1 }),
    v.object({ updates: list(update) }),
    slowRead(options),
  );

/** Signs an agent out; `exit` is 0 on success, and `lines` is its output. */
export const logoutHarness = (agent: string, profile = '', options: ChangeOptions) =>
  post('/harnesses/logout', login(agent, profile), v.object({ exit: number, lines: list(v.string()) }), options);

/** Sends the key to the server without storing it here; an empty key removes the stored one. */
export const setHarnessApiKey = (agent: string, provider: string, key: string, options: ChangeOptions) =>
  save('/harnesses/apikey', { agent, provider, key }, v.object({ note: text }), quickChange(options));

const usageWindow = v.object({
  /** "session", "weekly_all" or "weekly_scoped"; for the last, `label` names the model. */
  kind: v.string(),
  label: text,
  /** How much is used, which may pass 100. */
  percent: number,
  /** The server warns where it is not "normal". */
  severity: maybe(v.string()),
  resets_at: maybe(v.number()),
});
export type UsageWindow = v.InferOutput<typeof usageWindow>;

const credit = v.object({ ...flags('limit_reached'), ...maybeNumbers('left', 'decimal_places'), currency: text });
export type UsageCredit = v.InferOutput<typeof credit>;

/** How much of the agents' plan is used, and what credit there is beyond it. */
export const fetchUsage = (options?: CallOptions) =>
  get('/usage', v.object({ windows: list(usageWindow), extra: maybe(credit) }), options);
