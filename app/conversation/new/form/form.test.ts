/*
 * Runs sets of form choices and server offers through the chain that the form hook uses: the place
 * first, then the agent for its folder, then the model, then the options. A row of the table
 * expects either the finished options or the text key of the problem that stops the chat. Two more
 * tests cover picking a preset twice and sorting personas by place. The offers are plain objects
 * made here, so the tests load and render nothing.
 */
import { expect, test } from 'vitest';
import type { HarnessEntry } from '~/core/api/settings/harnesses';
import type { Preset } from '~/core/api/settings/presets';
import type { NewChatForm } from '~/core/model/newChatChoices';
import { initialForm, newChatOptions, presetChange, resolveAgent, resolveModel } from './form';
import { type PlaceOffers, resolvePlace } from './place';
import { groupByScope } from './scopes';

/**
 * The empty cwd becomes an undefined folder, meaning that nothing is chosen yet and the page's
 * folder may decide. An empty string as folder means that the default place was chosen.
 */
const blank = initialForm({ cwd: '', agent: '', tags: [] });
const places = ['/work', '/work/app'].map((path) => ({ name: path.slice(1), path, mail: 0 }));
const root = (path: string, more = {}) => ({ path, label: path, default: false, missing: false, ...more });
const harness = (name: string, auth: string) => ({ name, profile: '', present: true, auth }) as HarnessEntry;
/**
 * The two agents differ so that a row can show which folder decided: '/work/app' leads to codex,
 * other folders to claude.
 */
const setting = { effective: 'claude', folders: { '/work/app': 'codex' } };

type Offers = Partial<PlaceOffers> & { harnesses?: HarnessEntry[]; serverDecides?: boolean };

/**
 * resolveModel gets no settings here, so its fallback applies: claude is the one agent that may
 * have a model or a plan.
 */
function outcomeOf(choices: Partial<NewChatForm>, { harnesses = [], serverDecides = false, ...offers }: Offers) {
  const form = { ...blank, ...choices };
  const place = resolvePlace(form, { places, roots: [], contextFolder: '', ...offers });
  const { agent, profile } = resolveAgent(form, place.agentFolder, { harnesses, serverDecides, setting });
  const { options, problem } = newChatOptions(form, {
    ...resolveModel(form, agent, profile),
    place,
    agent,
    profile,
    serverDecides,
  });
  return problem ?? options;
}

/**
 * The default, claude, is signed out, so a row with these harnesses shows whether the agent was
 * picked for the user or by the user.
 */
const signedOut = { harnesses: [harness('claude', 'out'), harness('codex', 'in'), harness('opencode', 'none')] };
const byServer = { serverDecides: true };
/**
 * The key is the login that the model was chosen for. It counts while loginKey gives the same
 * text, here 'claude' with no profile.
 */
const opus = { model: { key: 'claude', id: 'opus' }, plan: true };
const project = { mode: 'project', projectName: ' moon ' } as const;
/**
 * The agent is claude because these rows have no harnesses, and agents_md is true because the form
 * starts with 'starter'. The name has lost the spaces it has in the project above.
 */
const made = { agent: 'claude', new_project: 'moon', agents_md: true };

// A row holds its title, the choices laid over the blank form, the offers, and the expected
// outcome. For example, choosing opus while the server decides leaves ownAgent empty, but the
// model is not, so the agent is named along with it. With pi as the user's own agent, the key
// 'claude' no longer matches and both model and plan fall away.
test.each<[string, Partial<NewChatForm>, Offers, object | string]>([
  ['a signed-out agent gives way', {}, signedOut, { agent: 'opencode' }],
  ['the user’s own agent stays', { ownAgent: 'claude' }, signedOut, { agent: 'claude' }],
  ['the server’s default agent is not named', { folder: '/work/app' }, byServer, { cwd: '/work/app' }],
  ['a model names its agent', opus, byServer, { agent: 'claude', model: 'opus', plan: true }],
  ['another agent has neither that model nor a plan', { ...opus, ownAgent: 'pi' }, {}, { agent: 'pi' }],
  [
    'a login does not pass to the folder’s agent',
    { folder: '/work/app', login: { agent: 'claude', profile: 'club' } },
    byServer,
    { cwd: '/work/app' },
  ],
  ['the page’s deepest place', {}, { ...byServer, contextFolder: '/work/app/docs' }, { cwd: '/work/app' }],
  ['the default place, once chosen', { folder: '' }, { ...byServer, contextFolder: '/work/app' }, {}],
  ['a preset is sent only with a new project', { preset: 'Review' }, byServer, {}],
  ['no draft without a repository', { ...project, agentsMd: 'draft', folder: '/work' }, {}, made],
  [
    'a missing root gives way to the default one',
    { ...project, root: '/gone', repo: 'git@a:b', agentsMd: 'draft', preset: 'Review' },
    { roots: [root('/gone', { missing: true }), root('/a'), root('/b', { default: true })] },
    { ...made, root: '/b', repo: 'git@a:b', agents_md: 'draft', preset: 'Review' },
  ],
  ['no root left', project, { roots: [root('/gone', { missing: true })] }, 'newChat.noProjectFolder'],
  [
    'the agent of the new project’s folder, not of the one chosen before',
    { ...project, folder: '/work/app', plan: true },
    { ...byServer, roots: [root('/work')] },
    { ...made, agent: undefined, plan: true, root: '/work' },
  ],
  ['a bad name', { mode: 'project', projectName: '../x' }, {}, 'newChat.needProjectName'],
  ['no branch', { mode: 'worktree', source: '/work', branch: ' ' }, {}, 'newChat.needBranch'],
  [
    'a worktree',
    { mode: 'worktree', source: '/work', branch: ' fix ' },
    byServer,
    { worktree: { from: '/work', branch: 'fix' } },
  ],
])('options: %s', (_, choices, offers, expected) => {
  // toEqual treats an undefined property like an absent one. So rows list just what is set, and
  // `agent: undefined` can cancel the agent taken over from `made`.
  expect(outcomeOf(choices, offers)).toEqual(expected);
});

test('a preset fills the choices, and picking it again leaves them', () => {
  const preset = {
    name: 'Review',
    agent: 'claude',
    profile: 'club',
    model: 'opus',
    plan: true,
    role: 'tester',
  } as Preset;
  // The preset's own agent wins over the current codex, so the login and the model key both become
  // those of 'claude:club'.
  const picked = { ...blank, ...presetChange(blank, 'codex', preset) };
  // The name now matches the chosen preset, so the change is just an empty preset name and the
  // other choices stay.
  const again = { ...picked, ...presetChange(picked, 'claude', preset) };
  expect([picked.preset, again.preset]).toEqual(['Review', '']);
  // The preset's name is not expected: it is empty by now, and a chat outside a new project would
  // not send it anyway.
  expect(outcomeOf(again, byServer)).toEqual({
    agent: 'claude',
    profile: 'club',
    model: 'opus',
    plan: true,
    role: 'tester',
  });
});

test('personas of the place come first, and those of other agents are left out', () => {
  const scope = (agents: string[] | null, projects: string[]) => ({ agents, projects, private: false });
  const scopes = {
    byName: scope(null, ['app']),
    byPath: scope(['pi'], ['/work/app']),
    other: scope(['codex'], ['app']),
  };
  // 'byName' matches the place by its name and 'byPath' by its folder. 'other' matches by name
  // too, but it is limited to codex. 'free' has no scope, so any agent takes it and it belongs to
  // no place.
  const groups = groupByScope(['free', 'byName', 'byPath', 'other'], scopes, 'pi', { name: 'app', cwd: '/work/app' });
  expect(groups).toEqual({ here: ['byName', 'byPath'], others: ['free'] });
});
