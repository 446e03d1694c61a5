import * as v from 'valibot';
import { id, idText, list, maybe, orNull } from '~/lib/data/fields';
import { isRecord, sameJson } from '~/lib/data/records';

// An odd value inside a field must not take away the whole field.
const number = maybe(v.nullable(v.number()));
const text = maybe(v.nullable(v.string()));
const flag = maybe(v.nullable(v.boolean()));
const person = v.object({ id, name: text });

/** Replies raise no notices until a time in seconds, or indefinitely. With `remind` it only echoes a reminder. */
const quiet = v.object({ until: orNull(v.number()), at: number, remind: flag });
export type Quiet = v.InferOutput<typeof quiet>;

/** Quiet outside the user's shifts; each shift is its start and its end. */
const quietRule = v.object({
  rule: v.string(),
  source: text,
  label: text,
  shifts: maybe(list(v.tuple([v.number(), v.number()]))),
});
export type QuietRule = v.InferOutput<typeof quietRule>;

/** The reminder is due at `at`; until then the thread sorts as if last active at `held`. */
const reminder = v.object({ at: v.number(), held: number });
export type Reminder = v.InferOutput<typeof reminder>;

const mute = v.object({ until: orNull(v.number()) });
export type Mute = v.InferOutput<typeof mute>;

const ci = v.object({ state: v.string(), url: text });
const pullRequest = v.object({ number, url: text, state: text, draft: flag, ci: maybe(v.nullable(ci)) });
const forgeIssue = v.object({ repo: text, number, url: text, state: text, pr: maybe(v.nullable(pullRequest)) });
const issue = v.object({
  state: v.string(),
  opened: number,
  done: number,
  /** The thread's project has a forge on which the issue could be filed. */
  can_forge: flag,
  forge: maybe(v.nullable(forgeIssue)),
});
export type Issue = v.InferOutput<typeof issue>;

const movePending = v.object({ project: text, cwd: text, since: number, why_waiting: text });
export type MovePending = v.InferOutput<typeof movePending>;

const moveFailed = v.object({ project: text, cwd: text, error: text });
export type MoveFailed = v.InferOutput<typeof moveFailed>;

/** The thread waits for its agent's usage limit to reset. */
const quotaPause = v.object({ state: text, resets_at: number });
export type QuotaPause = v.InferOutput<typeof quotaPause>;

/** An agent that replies on the user's behalf in a chat with people. */
export const delegation = v.object({
  name: text,
  agent: maybe(v.nullable(id)),
  /** "draft" when the user sends what the agent writes, "send" when the agent sends by itself. */
  mode: text,
  /** The agent's own thread. */
  session: text,
  /** In seconds; absent while it lasts until the user takes the chat back. */
  until: number,
});
export type Delegation = v.InferOutput<typeof delegation>;

const texts = v.entriesFromList(
  [
    'title_whole',
    'harness',
    'model_label',
    'project',
    'cwd',
    'speech',
    'read_receipts',
    'phone',
    'source',
    'kind',
    'device',
    'device_name',
    'handed_to',
  ],
  v.string(),
);

const flags = v.entriesFromList(
  [
    'live',
    'archived',
    'sealed',
    'pinned',
    'marked_unread',
    'mark_carried',
    'last_from_you',
    'speech_own',
    'read_receipts_own',
    'local',
  ],
  v.boolean(),
);

const times = v.entriesFromList(['at', 'archived_at', 'you_at', 'draft_at'], v.number());

const lists = v.entriesFromList(
  ['tags', 'chat_tags', 'auto_tags', 'person_tags', 'label_tags', 'spaces'],
  v.array(v.string()),
);

const fields = v.object({
  ...texts,
  ...flags,
  ...times,
  ...lists,
  /** The server it came from, where several are in use. */
  server: v.object({ base: v.string(), name: v.string() }),
  pane: v.nullable(v.string()),
  /** When it was pinned to the top. */
  top: v.nullable(v.number()),
  recap: v.nullable(v.object({ text, at: number })),
  rested: v.nullable(v.object({ at: number })),
  read_up_to: v.nullable(v.object({ at: number })),
  contact: v.nullable(person),
  network: v.nullable(
    v.object({ id: v.string(), name: text, account: maybe(v.nullable(v.object({ id: idText, name: text }))) }),
  ),
  avatar: v.nullable(v.object({ url: v.string(), etag: text })),
  /** The speech level that applies without one of its own; `from` is "default", "person" or "room". */
  speech_fallback: v.nullable(v.object({ from: text, level: text })),
  quiet: v.nullable(quiet),
  quiet_rule: v.nullable(quietRule),
  remind: v.nullable(reminder),
  muted: v.union([v.literal(false), v.null(), mute]),
  issue: v.nullable(issue),
  changes: v.nullable(v.object({ files: number, commits: number, at: number })),
  slot_held: v.nullable(v.object({ slot: text, since: number })),
  quota: v.nullable(quotaPause),
  move_pending: v.nullable(movePending),
  move_failed: v.nullable(moveFailed),
  delegate: v.nullable(delegation),
  /** It ran on another machine, and can only be read here. */
  frozen: v.nullable(v.object({ host: text })),
  converted_from: v.nullable(v.object({ session: v.string(), agent: text, host: text })),
});

/** The schemas of single row fields, for responses that return a field's new value. */
export const rowFields = fields.entries;

/** One conversation as the lists show it: an agent's session, or a chat with people. Times are in seconds. */
export interface SessionRow extends v.InferOutput<ReturnType<typeof v.partial<typeof fields>>> {
  session: string;
  title: string;
  priority?: boolean;
  reminded?: boolean;
  /** True while the person of a room is not linked to a contact. */
  link?: boolean;
  /** True for mail that an agent wrote. */
  mail_from?: boolean;
}

/** Fields that servers send in various shapes, of which only the presence matters. */
const presenceFields = new Set(['priority', 'reminded', 'link', 'mail_from']);

const schemas = new Map<string, v.GenericSchema>(Object.entries(fields.entries));

/**
 * Parses one row, dropping invalid and unknown fields. Thousands arrive at once, so it walks the few fields that a row
 * has instead of the whole schema.
 */
function readRow(value: unknown): SessionRow | undefined {
  if (!isRecord(value) || typeof value.session !== 'string' || !value.session) return undefined;
  const title = typeof value.title === 'string' ? value.title : '';
  const valid: Pick<SessionRow, 'session' | 'title'> & Record<string, unknown> = { session: value.session, title };
  for (const key in value) {
    const schema = schemas.get(key);
    // Most fields are a plain string, number or boolean, whose schema is named as `typeof` names them.
    if (schema?.type === typeof value[key] && schema.type !== 'object') {
      valid[key] = value[key];
      continue;
    }
    const parsed = schema && v.safeParse(schema, value[key]);
    if (parsed?.success) valid[key] = parsed.output;
    else if (presenceFields.has(key)) valid[key] = Boolean(value[key]);
  }
  return valid;
}

/** A row with some fields changed; an undefined value takes its field away. */
export function patchRow<Row extends object>(row: Row, fields: Partial<SessionRow>): Row {
  const patched = Object.fromEntries(Object.entries({ ...row, ...fields }).filter(([, value]) => value !== undefined));
  return sameJson(patched, row) ? row : (patched as Row);
}

/** The rows of a list; invalid entries are dropped. */
export const sessionRows = v.pipe(
  v.array(v.unknown()),
  v.transform((rows) => rows.map(readRow).filter((row) => row !== undefined)),
);
