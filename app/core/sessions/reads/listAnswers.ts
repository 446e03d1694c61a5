import * as v from 'valibot';
import { rowFields, sessionRows } from '~/core/sessions/sessionRow';
import { flag, list, maybe, number, record, text } from '~/lib/data/fields';
import { validItems } from '~/lib/data/schema';

const place = v.object({ name: text, path: v.string() });

/** A part of the user's conversations: the inbox, the people, a group or a project. */
const space = v.object({ id: v.string(), kind: text, name: text });
export type Space = v.InferOutput<typeof space>;

/** A folder in which an agent of the user works for itself. */
const agentWorkspace = v.object({
  /** What its sessions are filed under. */
  project: v.string(),
  id: text,
  name: text,
  path: text,
  /** The one that speaks with the user for the others. */
  front: flag,
  kind: maybe(v.string()),
});
export type AgentWorkspace = v.InferOutput<typeof agentWorkspace>;

/** The user's conversations, and what the lists order them by. */
export const targetsList = v.object({
  sessions: sessionRows,
  places: list(place),
  /** How much mail waits for the agents of each project. */
  project_mail: record(v.number()),
  spaces: list(space),
  project_groups: record(v.object({ group: v.string(), name: v.string() })),
  /** Projects that are a worktree or a clone of another one. */
  project_checkouts: record(v.object({ of: v.string(), how: text, branch: text })),
  /** What a thread's id is put behind to make a link that can be shared. */
  thread_link: text,
  /** Older servers don't name them; their sessions tell. */
  agent_workspaces: maybe(list(agentWorkspace)),
});
export type TargetsList = v.InferOutput<typeof targetsList>;

const background = v.object({
  agents: number,
  commands: number,
  items: list(v.object({ id: text, kind: text, description: text, started: maybe(v.number()) })),
});

/** What runs beside a session's turn. */
export type BackgroundWork = v.InferOutput<typeof background>;

const stateRow = v.object({
  session: v.string(),
  title: text,
  state: text,
  /** Since when a question waits, in seconds. */
  asked_at: maybe(v.number()),
  background: maybe(background),
  frozen: v.optional(v.unknown()),
  server: maybe(rowFields.server),
});
export type StateRow = v.InferOutput<typeof stateRow>;

const restart = v.object({
  /** "firing" while the server restarts. */
  state: text,
  eta: maybe(v.number()),
  deadline: maybe(v.number()),
  waiting_on: list(v.object({ session: maybe(v.string()), label: text, kind: text })),
});

/** A restart that the server holds back until its threads are done. */
export type RestartHold = v.InferOutput<typeof restart>;

/** How the user's sessions stand now. */
export const sessionStates = v.object({
  sessions: validItems(stateRow),
  /** How many replies of each session were not heard yet; absent when the server doesn't count them. */
  unheard: maybe(v.record(v.string(), v.number())),
  restart: maybe(restart),
});
export type SessionStates = v.InferOutput<typeof sessionStates>;
