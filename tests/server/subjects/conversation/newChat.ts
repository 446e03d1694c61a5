/*
 * Starts chats and answers what a client can choose from before it does so. A request to `/ask` is
 * resolved in steps: first the folder, then the agent, which may depend on that folder, and then
 * the project, named after it. `startThread` adds the thread to the server and hands the first
 * message to `takeUp`, which goes on in the background. The lists of agents, presets and personas
 * are plain state that the samples fill.
 */
import { randomUUID } from 'node:crypto';
import { posix } from 'node:path';
import { isRecord } from '~/lib/data/records';
import { clip } from '~/lib/text';
import { sampleThread } from '../../fixtures';
import type { Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { takeUp } from './conversation';

/** Adds a thread whose agent starts with a first message. */
export function startThread(server: StandIn, text: string, row: Json = {}): SampleThread {
  // Drops the leading note for the title only; the agent still gets the full text. "[Looking at:
  // tides.ts] Fix the table" is titled "Fix the table". The match is greedy, so it runs to the
  // last "]" on that line.
  const words = text.replace(/^\[Looking at: .*\]\s*/, '');
  // The title is the first line, cut by `clip` with a limit of 60; an empty line gives "New chat".
  const title = clip(words.split('\n')[0] ?? '', 60) || 'New chat';
  // `row` comes last, so a caller can set its own `session`.
  const thread = sampleThread(title, [], { session: randomUUID(), ...row });
  server.add(thread);
  // Not awaited: the caller gets the thread while the text is still waiting in `accepted`, before
  // it shows as a message.
  void takeUp(thread, text, { server, opened: true });
  return thread;
}

/** Where a chat works that names no folder: where the server's first thread does. */
const usualFolder = ({ threads }: StandIn) => threads.values().next().value?.row.cwd ?? '/home/ada/harbour';

/**
 * A new project wins over a worktree, and a worktree over `cwd`. `new_project: "boat"` without a
 * root gives "/home/ada/boat"; a worktree from "/home/ada/harbour" with branch "tides" gives
 * "/home/ada/harbour-tides".
 */
function folderOf({ cwd, new_project, root, worktree }: Json, server: StandIn): string {
  if (new_project) return posix.join(String(root ?? '/home/ada'), String(new_project));
  return isRecord(worktree) ? `${worktree.from}-${worktree.branch}` : String(cwd ?? usualFolder(server));
}

const harness = (name: string, more: Json = {}): Json => ({ name, profile: '', present: true, auth: 'in', ...more });

/** Starting a chat, and what the server offers for that: agents, presets, personas and project folders. */
export const newChat = defineSubject({
  state: () => ({
    harnesses: [harness('claude')],
    presets: [] as Json[],
    personas: [] as string[],
    roles: [] as string[],
    scope: {} as Record<string, { agents?: string[]; projects?: string[]; private?: boolean }>,
    trustedModels: [] as string[],
    roots: [] as Json[],
    defaultAgent: { effective: 'claude', folders: {} as Record<string, string> },
  }),
  routes: (state, server) => [
    post('/ask', ({ body }) => {
      const cwd = folderOf(body, server);
      // The request's agent wins, then the default of the exact folder, then the general one. With
      // the samples, "/home/ada/ledger" gets codex and other folders get claude.
      const agent = body.agent ?? state.defaultAgent.folders[cwd] ?? state.defaultAgent.effective;
      const project = posix.basename(cwd);
      const text = String(body.text) || 'Read the repository and write its AGENTS.md.';
      const { row } = startThread(server, text, { cwd, project, spaces: [`project:${project}`], harness: agent });
      return { session: row.session, title: row.title, agent };
    }),
    post('/session/discard', ({ body }) => {
      // The turn has to be stopped first, while the thread can still be looked up.
      server.thread(body.session).stopTurn();
      server.threads.delete(String(body.session));
    }),
    get('/harnesses', () => ({ agents: state.harnesses }), { behind: 'lists' }),
    get('/settings/agent', () => state.defaultAgent),
    get(
      '/presets',
      () => ({
        presets: state.presets,
        personas: state.personas,
        roles: state.roles,
        private: state.personas.filter((id) => state.scope[id]?.private),
        scope: state.scope,
        trusted_models: state.trustedModels,
        private_mode: state.trustedModels.length > 0,
        project_roots: state.roots,
      }),
      { behind: 'lists' },
    ),
  ],
  samples(state, server) {
    Object.assign(server.features, { default_agent: true, quick: true });
    // Adds to the initial claude entry, so that name appears twice and only `profile` tells the
    // two apart.
    state.harnesses.push(
      harness('claude', { profile: 'club' }),
      harness('codex'),
      harness('pi', { auth: 'out' }),
      harness('opencode', { auth: 'none' }),
      ...['hermes', 'antigravity', 'grok'].map((name) => harness(name, { present: false, auth: '' })),
    );
    state.presets = [
      {
        name: 'Review',
        agent: 'claude',
        model: 'opus',
        plan: true,
        role: 'reviewer',
        prompt: 'Review the last commit.',
      },
      { name: 'Bookkeeping', agent: 'claude', persona: 'accountant' },
      { name: 'Small fix', agent: 'codex' },
    ];
    state.personas = ['accountant', 'skipper', 'gardener', 'diary'];
    state.roles = ['reviewer', 'tester', 'writer'];
    // Keyed by persona. A persona may have no entry, as with "gardener"; "diary" is the one that
    // `/presets` lists as private.
    state.scope = {
      accountant: { agents: ['claude'], projects: ['ledger'] },
      skipper: { projects: ['harbour'] },
      diary: { agents: ['claude'], private: true },
    };
    // A list that is not empty also turns on `private_mode` in the answer of `/presets`.
    state.trustedModels = ['opus*'];
    state.roots = [
      { path: '/home/ada', label: '~', default: true },
      { path: '/home/ada/sketches', label: '~/sketches' },
    ];
    state.defaultAgent.folders = { '/home/ada/ledger': 'codex' };
  },
  secondSamples(state) {
    // Replaces the list instead of adding to it, so no agent here has `auth` set to "in".
    state.harnesses = [harness('claude', { auth: 'out' }), harness('opencode', { auth: 'none' })];
  },
});
