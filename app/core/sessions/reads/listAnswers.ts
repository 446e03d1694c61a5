import * as v from 'valibot';
import { rowFields, type SessionRow, sessionRows } from '~/core/model/sessionRow';
import { flag, idText, list, maybe, number, record, text, validEntries, validItems } from '~/lib/data/fields';

/** A folder in which conversations can begin. */
const place = v.object({
  name: text,
  path: v.string(),
  /** How much mail waits for agents there. */
  mail: maybe(v.number()),
  server: maybe(rowFields.server),
});

export type WorkFolder = v.InferOutput<typeof place>;

/** A section of the user's conversations: the inbox, people, a group or a project. */
const space = v.object({ id: idText, kind: text, name: text, server: maybe(rowFields.server) });
export type Space = v.InferOutput<typeof space>;

/** A folder in which an agent of the user works for itself. */
const agentWorkspace = v.object({
  /** What its sessions are filed under. */
  project: v.string(),
  id: v.fallback(idText, ''),
  name: text,
  path: text,
  /** The agent that talks to the user on behalf of the others. */
  front: flag,
  kind: maybe(v.string()),
  server: maybe(rowFields.server),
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
  /** The prefix that turns a thread id into a shareable link. */
  thread_link: text,
  /** The `thread_link` of several servers, by address. */
  thread_links: maybe(record(v.string())),
  /** Absent on older servers, where it is derived from the sessions. */
  agent_workspaces: maybe(list(agentWorkspace)),
});
export type TargetsList = v.InferOutput<typeof targetsList>;

/** A list that has just come in. */
export interface FetchedList extends TargetsList {
  /** When the answer that brought a row was asked for, in ms. */
  askedAt?: (row: SessionRow) => number;
}

export const backgroundWork = v.object({
  agents: number,
  commands: number,
  items: list(v.object({ id: idText, kind: text, description: text, started: maybe(v.number()) })),
});

/** Agents and commands running in the background of a session. */
export type BackgroundWork = v.InferOutput<typeof backgroundWork>;

const stateRow = v.object({
  session: v.string(),
  title: text,
  state: text,
  /** Since when a question waits, in seconds. */
  asked_at: maybe(v.number()),
  background: maybe(backgroundWork),
  frozen: maybe(rowFields.frozen),
  server: maybe(rowFields.server),
});

const restart = v.object({
  /** "firing" while the server restarts. */
  state: text,
  eta: maybe(v.number()),
  deadline: maybe(v.number()),
  waiting_on: list(v.object({ session: maybe(v.string()), label: text, kind: text })),
});

/** A restart that the server holds back until its threads are done. */
export type RestartHold = v.InferOutput<typeof restart>;

/** The current state of the user's sessions. */
export const sessionStates = v.object({
  sessions: validItems(stateRow),
  /** How many replies of each session were not heard yet; absent when the server doesn't count them. */
  unheard: maybe(validEntries(v.number())),
  restart: maybe(restart),
  /** The restarts of all servers, by address. */
  restarts: maybe(record(restart)),
});
export type SessionStates = v.InferOutput<typeof sessionStates>;
