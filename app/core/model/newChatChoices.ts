import * as v from 'valibot';
import { filledText, flag, list, maybe, text, texts } from '~/lib/data/fields';
import { createStore } from '~/lib/store';

/** What the user has chosen for a new chat with an agent. An empty text means no choice. */
const newChatForm = v.object({
  mode: v.fallback(v.picklist(['none', 'project', 'worktree']), 'none'),
  /** Empty for the default place; undefined until a folder is chosen. */
  folder: maybe(v.string()),
  agentsMd: v.fallback(v.picklist(['none', 'starter', 'draft']), 'starter'),
  ...texts('projectName', 'repo', 'root', 'source', 'branch'),
  ...texts('ownAgent', 'level', 'persona', 'role', 'preset'),
  /** Counts only while its agent is chosen; a default agent can change with the folder. */
  login: v.fallback(v.object(texts('agent', 'profile')), { agent: '', profile: '' }),
  /** Counts only while the agent and login of its `loginKey` are chosen. */
  model: v.fallback(v.object(texts('key', 'id')), { key: '', id: '' }),
  plan: flag,
  tags: list(v.string()),
});
export type NewChatForm = v.InferOutput<typeof newChatForm>;

const person = v.object({
  id: v.string(),
  name: text,
  photo: maybe(v.nullable(v.object({ etag: maybe(v.string()) }))),
});

/** A page that the user was looking at. */
export const pageAbout = v.object({ label: filledText, ...texts('summary', 'folder', 'path') });

/** Whom and what the words of a new chat are for. They are stored, sent and brought back together. */
export const newChatChoices = v.object({
  /** The server that is to hold the chat. */
  server: v.string(),
  /** Who gets the words in place of an agent, and the key of the way to reach them. */
  person: maybe(person),
  way: text,
  form: newChatForm,
  /** The folder that a link named. It need not be among the server's places. */
  linkedFolder: text,
  /** The page that the words are about. */
  about: maybe(pageAbout),
});
export type NewChatChoices = v.InferOutput<typeof newChatChoices>;

/**
 * What has been chosen on this tab's new-chat screen, while that is open, and the text that was in the box then. It counts
 * for that text and for an empty box. Other tabs have the same box, but choices of their own.
 */
export const tabChoices = createStore<{ text: string; choices: NewChatChoices } | null>(null);

/** Whom and what the box of a new chat is for in this tab. */
export function choicesFor(draft: { text: string; choices?: NewChatChoices }): NewChatChoices | undefined {
  const own = tabChoices.get();
  return own && (own.text === draft.text || !draft.text.trim()) ? own.choices : draft.choices;
}

/** Where and how a new chat runs. The server chooses whatever is omitted. */
const newChatOptions = v.object({
  cwd: maybe(v.string()),
  agent: maybe(v.string()),
  profile: maybe(v.string()),
  model: maybe(v.string()),
  plan: maybe(v.boolean()),
  level: maybe(v.string()),
  persona: maybe(v.string()),
  role: maybe(v.string()),
  /** A new worktree of a folder, on a new branch. */
  worktree: maybe(v.object({ from: v.string(), branch: v.string() })),
  /** The name of a project to create for the chat; the next four fields describe that project. */
  new_project: maybe(v.string()),
  root: maybe(v.string()),
  repo: maybe(v.string()),
  agents_md: maybe(v.union([v.boolean(), v.literal('draft')])),
  preset: maybe(v.string()),
});
export type NewChatOptions = v.InferOutput<typeof newChatOptions>;

/** A new chat that was asked for, with all that it takes to ask again. */
export const newChatRequest = v.object({
  choices: newChatChoices,
  /** The way to reach a person: the chat that they have, or where to start one. */
  way: maybe(v.object(texts('service', 'address', 'room'))),
  options: maybe(newChatOptions),
  /** The agent that gets it, and what its place is called. */
  ...texts('agent', 'where'),
});
export type NewChatRequest = v.InferOutput<typeof newChatRequest>;
