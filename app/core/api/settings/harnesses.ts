import * as v from 'valibot';
import { pane } from '~/core/api/server/serverSetup';
import { type ChangeOptions, get, post, rawAnswer, type ServerOptions, save, slow, withQuery } from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { changesOver } from '~/core/net/routing/changesOver';
import { flag, given, list, maybe, number, text, texts } from '~/lib/data/fields';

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

const changes = changesOver<{ agents: HarnessEntry[] }>();

/** The logins as they were read, with what was changed here since. */
export const useWithLogins = changes.useOver;

export const fetchHarnesses = (options: ServerOptions) =>
  changes.readOver(options.server, () => get('/harnesses', v.object({ agents: list(harness) }), options));

const noteLogins = (server: string, change: (agents: HarnessEntry[]) => HarnessEntry[]) =>
  changes.note(server, ({ agents }) => ({ agents: change(agents) }));

const noteLogin = (server: string, agent: string, profile: string, change: (login: HarnessEntry) => HarnessEntry) =>
  noteLogins(server, (all) => all.map((one) => (one.name === agent && one.profile === profile ? change(one) : one)));

const login = (agent: string, profile: string) => ({ agent, profile: profile || undefined });

/** Installs (or updates) an agent or signs it in, in a terminal of the server that can be watched. */
export const runHarnessAction = (agent: string, action: 'install' | 'login', profile = '', options: ChangeOptions) =>
  post('/harnesses/run', { ...login(agent, profile), action }, v.object({ pane }), { ...slow, ...options });

export async function addHarnessProfile(agent: string, name: string, options: ServerOptions): Promise<void> {
  await post('/harnesses/profiles', { agent, name }, rawAnswer, options);
  noteLogins(options.server, (all) => {
    const main = all.find((one) => one.name === agent);
    if (!main || all.some((one) => one.name === agent && one.profile === name)) return all;
    const added = { ...main, profile: name, auth: 'out', account: '', actions: ['login'], api_keys: [] };
    return all.toSpliced(all.findLastIndex((one) => one.name === agent) + 1, 0, added);
  });
}

export async function removeHarnessProfile(agent: string, name: string, options: ServerOptions): Promise<void> {
  await post('/harnesses/profiles/remove', { agent, name }, rawAnswer, options);
  noteLogins(options.server, (all) => all.filter((one) => one.name !== agent || one.profile !== name));
}

const update = v.object({
  name: v.string(),
  latest: text,
  /** Missing where that is not known. */ behind: maybe(v.boolean()),
});
export type HarnessUpdate = v.InferOutput<typeof update>;

export const fetchHarnessUpdates = (refresh = false, options?: RequestOptions) =>
  get(withQuery('/harnesses/updates', { refresh: refresh && 1 }), v.object({ updates: list(update) }), {
    ...slow,
    ...options,
  });

/** Signs an agent out; `exit` is 0 on success, and `lines` is its output. */
export async function logoutHarness(agent: string, profile: string, options: ServerOptions) {
  const answer = v.object({ exit: number, lines: list(v.string()) });
  const result = await post('/harnesses/logout', login(agent, profile), answer, { ...slow, ...options });
  if (result.exit === 0) {
    noteLogin(options.server, agent, profile, (one) =>
      one.auth === 'in'
        ? { ...one, auth: 'out', account: '', actions: one.actions.filter((action) => action !== 'logout') }
        : one,
    );
  }
  return result;
}

/** Sends the key to the server without storing it here; an empty key removes the stored one. */
export async function setHarnessApiKey(agent: string, provider: string, key: string, options: ServerOptions) {
  const answer = v.object({ note: text });
  const result = await save('/harnesses/apikey', { agent, provider, key }, answer, { ...slow, ...options });
  noteLogin(options.server, agent, '', (one) => ({
    ...one,
    api_keys: one.api_keys.map((slot) => (slot.id === provider ? { ...slot, set: key !== '' } : slot)),
  }));
  return result;
}
