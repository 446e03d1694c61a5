import * as v from 'valibot';
import { given, list, maybe, number, text } from '~/lib/data/fields';

const maybeText = maybe(v.string());
const maybeNumber = maybe(v.number());

/** What the agent is doing now. Times are the server's, in seconds. */
export const working = v.object({
  since: number,
  count: number,
  current: maybeText,
  current_at: maybeNumber,
  steps: list(v.string()),
  server_time: number,
});
export type Working = v.InferOutput<typeof working>;

const nonBlank = v.pipe(
  v.string(),
  v.check((value) => value.trim() !== ''),
);

export const suggestion = v.object({ text: nonBlank, source: v.fallback(v.string(), 'model'), agent: maybeText });
export type ReplySuggestion = v.InferOutput<typeof suggestion>;

export const action = v.object({
  kind: v.string(),
  label: nonBlank,
  target: maybeText,
  file: maybe(v.object({ kind: v.string(), path: v.string() })),
  verb: maybeText,
  seconds: maybeNumber,
  confirm: maybe(v.boolean()),
});
export type ReplyAction = v.InferOutput<typeof action>;

export const recap = v.object({ text, at: maybeNumber });
export type Recap = v.InferOutput<typeof recap>;

/** How full the agent's context window was after its last reply, in tokens. */
export const contextUse = v.object({ used: number, window: number });
export type ContextUse = v.InferOutput<typeof contextUse>;

/** The summary of the thread's repository. `branch` is empty for a detached head. */
export const gitState = v.object({ branch: text, changed: number, ahead: number, behind: number });
export type GitState = v.InferOutput<typeof gitState>;

/** How many background agents the thread has started, and how many still run. */
export const agentCounts = v.object({ total: number, running: number });
export type AgentCounts = v.InferOutput<typeof agentCounts>;

/** How many streams have the thread open, and the names of their devices. */
export const watching = v.object({ streams: number, devices: list(v.string()) });
export type Watching = v.InferOutput<typeof watching>;

/** For a chat that lives on a phone: whether this device has the full copy. */
export const localCopy = v.object({ full: given });
export type LocalCopy = v.InferOutput<typeof localCopy>;
