/*
 * Installs, signs in and removes the logins of coding agents, and sets up the parts of the
 * machine. The login records belong to the state of `newChat`; the routes look them up with
 * `findLogin` and change them in place, so the change shows there too. Installing, signing in and
 * setting up open a terminal pane, and the records change only when its script is done. The routes
 * that change something are for admins, while the two that list updates and setup rows carry no
 * such option.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';
import { openPane, signInScript } from '../devices/terminal';

const adminOnly = { adminOnly: true };

/**
 * An agent's main login has the empty profile. A request without a profile therefore means the
 * main one.
 */
function findLogin(server: StandIn, agent: unknown, profile: unknown = ''): Json {
  const login = server.state(newChat).harnesses.find((one) => one.name === agent && one.profile === profile);
  if (!login) throw new HttpError(404, 'no such agent');
  return login;
}

/** Changes a login, and with it the actions that it offers. */
function changeLogin(login: Json, fields: Json): void {
  // The new fields must be merged first, as the actions are worked out from the result.
  Object.assign(login, fields);
  const signsIn = login.present && login.auth !== 'none';
  // A main login that is present and signed out offers install and login, and once signed in also
  // logout. A login with a profile never offers install. The false entries are filtered out below.
  const actions = [!login.profile && 'install', signsIn && 'login', login.auth === 'in' && 'logout'];
  Object.assign(login, { actions: actions.filter(Boolean), installed_action: login.present ? 'update' : '' });
}

/**
 * The default version serves agents that `latestVersions` does not list, since the route then
 * passes undefined.
 */
function install(server: StandIn, login: Json, version = '1.0.0'): string {
  return openPane(server, {
    cmd: `npm install --global ${login.name}`,
    script: [`Fetching ${login.name} ${version}…`, 'Unpacking…', `${login.name} ${version} is installed.`],
    // An earlier sign-in outlasts an update, because `auth` is set to 'out' only when it was
    // empty.
    onDone: () => changeLogin(login, { present: true, version, auth: login.auth || 'out' }),
  });
}

function signIn(server: StandIn, login: Json): string {
  return openPane(server, {
    cmd: `${login.name} login`,
    script: signInScript,
    // Merging the account and `auth` together also adds the logout action.
    onDone: () => changeLogin(login, { auth: 'in', account: 'ada@example.org' }),
  });
}

function addLogin(server: StandIn, { agent, name }: Json): void {
  const { harnesses } = server.state(newChat);
  if (!/^[a-z0-9-]+$/.test(String(name))) throw new HttpError(400, 'a login’s name is letters, digits and hyphens');
  // The same profile name may be used for different agents, but not twice for one.
  if (harnesses.some((one) => one.name === agent && one.profile === name))
    throw new HttpError(409, 'that login exists');
  const login = { name: agent, profile: name };
  // The version comes from the agent's main login. An unknown agent throws here, before anything
  // is inserted.
  changeLogin(login, { present: true, version: findLogin(server, agent).version, auth: 'out' });
  // Placed behind the agent's last login to keep its logins together. With two claude logins at 0
  // and 1 and codex at 2, a third claude login goes in at 2 and codex moves to 3.
  harnesses.splice(harnesses.findLastIndex((one) => one.name === agent) + 1, 0, login);
}

/** Remembers only that there is a key, as a real server never gives one back. */
function setApiKey(server: StandIn, { agent, provider, key }: Json): Json {
  // An agent without any `api_keys` gets the same 404 as an unknown provider.
  const slot = (findLogin(server, agent).api_keys as Json[] | undefined)?.find(({ id }) => id === provider);
  if (!slot) throw new HttpError(404, 'no such provider');
  // An empty key is how a client removes the stored one.
  slot.set = key !== '';
  return { note: slot.set ? 'key saved, 12 free models added' : 'key removed' };
}

/**
 * The rows are the records of `state.machine` themselves, so marking them 'ok' when the pane is
 * done changes what `/setup` lists.
 */
function fixMachine(server: StandIn, rows: Json[]): string {
  return openPane(server, {
    cmd: `setup ${rows.map(({ name }) => name).join(' ')}`,
    script: rows.flatMap(({ name }) => [`Setting up ${name}…`, `${name}: ok`]),
    onDone() {
      for (const row of rows) row.state = 'ok';
    },
  });
}

/** Installing and signing in the coding agents that `newChat` lists, and setting up the machine. */
export const agents = defineSubject({
  // `latestVersions` goes by agent name. Each name in it needs a main login, or the list of
  // updates answers 404. An agent counts as behind when the two versions differ at all; they are
  // not compared by order.
  state: () => ({ latestVersions: {} as Record<string, string>, machine: [] as Json[] }),
  routes: (state, server) => [
    get('/harnesses/updates', () => ({
      updates: Object.entries(state.latestVersions).map(([name, latest]) => ({
        name,
        latest,
        behind: findLogin(server, name).version !== latest,
      })),
    })),
    post(
      '/harnesses/run',
      ({ body }) => {
        const login = findLogin(server, body.agent, body.profile);
        if (body.action === 'login') return { pane: signIn(server, login) };
        if (body.action !== 'install') throw new HttpError(400, 'no such action');
        return { pane: install(server, login, state.latestVersions[String(body.agent)]) };
      },
      adminOnly,
    ),
    post(
      '/harnesses/logout',
      ({ body }) => {
        // Clearing the account and `auth` together also takes the logout action away.
        changeLogin(findLogin(server, body.agent, body.profile), { auth: 'out', account: '' });
        return { exit: 0, lines: [] };
      },
      adminOnly,
    ),
    post('/harnesses/profiles', ({ body }) => addLogin(server, body), adminOnly),
    post(
      '/harnesses/profiles/remove',
      ({ body }) => {
        const { harnesses } = server.state(newChat);
        // `findLogin` throws when there is no such login, so `indexOf` cannot give -1 and remove
        // the wrong one.
        harnesses.splice(harnesses.indexOf(findLogin(server, body.agent, body.name)), 1);
      },
      adminOnly,
    ),
    post('/harnesses/apikey', ({ body }) => setApiKey(server, body), adminOnly),
    get('/setup', () => ({ rows: state.machine })),
    post(
      '/setup/run',
      ({ body }) => {
        // 'absent' does not count as broken: with the samples, a run without a name sets up
        // `codex` and `pi` and leaves `gpu` alone.
        const broken = state.machine.filter((row) => row.state === 'missing' || row.state === 'unknown');
        return { pane: fixMachine(server, body.name ? broken.filter(({ name }) => name === body.name) : broken) };
      },
      adminOnly,
    ),
  ],
  samples(state, server) {
    const installed: Record<string, string> = { claude: '2.4.1', codex: '0.61.0', pi: '0.12.3', opencode: '1.3.9' };
    // Each login goes through `changeLogin` so that it also gets its actions.
    for (const login of server.state(newChat).harnesses) {
      const account = login.auth === 'in' ? `${login.profile || 'ada'}@example.org` : '';
      changeLogin(login, { version: installed[String(login.name)], account, profiles: login.name === 'claude' });
    }
    findLogin(server, 'opencode').api_keys = [
      { id: 'lantern', name: 'Lantern', signup: 'https://lantern.example.org/keys', set: true },
      { id: 'kestrel', name: 'Kestrel', signup: 'https://kestrel.example.org/keys', set: false },
    ];
    // Only codex differs from the installed versions, so it alone is behind.
    state.latestVersions = { ...installed, codex: '0.63.2' };
    state.machine = [
      { name: 'speech', state: 'ok', what: 'Reads replies aloud' },
      { name: 'git', state: 'ok', what: 'Branches and worktrees for new chats' },
      { name: 'codex', state: 'missing', what: 'Tells the server when Codex finishes a turn' },
      { name: 'pi', state: 'unknown', kind: 'extra', what: 'Lets pi ask questions with cards' },
      { name: 'gpu', state: 'absent', kind: 'extra', what: 'Faster dictation', detail: 'no graphics card was found' },
    ];
  },
  secondSamples(_, server) {
    // No fields are changed here; the call just works out the actions again.
    for (const login of server.state(newChat).harnesses) changeLogin(login, {});
  },
});
