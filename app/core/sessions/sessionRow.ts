import * as v from 'valibot';
import { isRecord, own, sameJson } from '~/lib/data/records';

const number = v.nullish(v.number());
const text = v.nullish(v.string());
const named = v.object({ id: v.string(), name: text });

/** No new reply tells of itself until a time in seconds, or without an end. */
const quiet = v.object({ until: v.nullable(v.number()), at: number });
export type Quiet = v.InferOutput<typeof quiet>;

/** Quiet outside the user's shifts; each shift is its start and its end. */
const quietRule = v.object({
  rule: v.string(),
  source: text,
  label: text,
  shifts: v.optional(v.array(v.tuple([v.number(), v.number()]))),
});
export type QuietRule = v.InferOutput<typeof quietRule>;

/** The thread comes back at a time; until then it keeps the place it had at `held`. */
const reminder = v.object({ at: v.number(), held: number });
export type Reminder = v.InferOutput<typeof reminder>;

const mute = v.object({ until: v.nullable(v.number()) });
export type Mute = v.InferOutput<typeof mute>;

const ci = v.object({ state: v.string(), url: text });
const issue = v.object({
  state: v.string(),
  opened: number,
  done: number,
  forge: v.nullish(v.object({ repo: text, number, pr: v.nullish(v.object({ number, ci: v.nullish(ci) })) })),
});
export type Issue = v.InferOutput<typeof issue>;

const movePending = v.object({ project: text, cwd: text, since: number, why_waiting: text });
export type MovePending = v.InferOutput<typeof movePending>;

const texts = v.entriesFromList(
  [
    'title_whole',
    'harness',
    'model_label',
    'project',
    'cwd',
    'speech',
    'speech_fallback',
    'read_receipts',
    'phone',
    'source',
    'kind',
    'device',
    'device_name',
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
  contact: v.nullable(named),
  network: v.nullable(v.object({ ...named.entries, account: v.nullish(named) })),
  avatar: v.nullable(v.object({ url: v.string(), etag: text })),
  quiet: v.nullable(quiet),
  quiet_rule: v.nullable(quietRule),
  remind: v.nullable(reminder),
  muted: v.union([v.literal(false), v.null(), mute]),
  issue: v.nullable(issue),
  changes: v.nullable(v.object({ files: number, commits: number, at: number })),
  slot_held: v.nullable(v.object({ slot: text, since: number })),
  quota: v.nullable(v.object({ state: text, resets_at: number })),
  move_pending: v.nullable(movePending),
  move_failed: v.nullable(v.object({ project: text, cwd: text, error: text })),
  /** It ran on another machine, and can only be read here. */
  frozen: v.nullable(v.object({ host: text })),
  converted_from: v.nullable(v.object({ session: v.string(), agent: text, host: text })),
});

/** The forms of single fields, for answers that tell a field's new value. */
export const rowFields = fields.entries;

/** One conversation as the lists show it: an agent's session, or a chat with people. Times are in seconds. */
export interface SessionRow extends v.InferInput<ReturnType<typeof v.partial<typeof fields>>> {
  session: string;
  title: string;
  priority?: unknown;
  reminded?: unknown;
  delegate?: unknown;
  /** Set while the person of a room is not linked to a contact. */
  link?: unknown;
  /** Set for mail that an agent wrote. */
  mail_from?: unknown;
}

/**
 * A row as it came, when all of it is sound, else without its wrong fields. Thousands come at once: only the fields
 * that a row has are looked at, and a sound row is not copied.
 */
function readRow(value: unknown): SessionRow | undefined {
  if (!isRecord(value) || typeof value.session !== 'string' || !value.session) return undefined;
  const wrong = Object.keys(value).filter((key) => {
    const schema = own<v.GenericSchema>(fields.entries, key);
    return schema && !v.is(schema, value[key]);
  });
  if (!wrong.length && typeof value.title === 'string') return value as unknown as SessionRow;
  const sound = Object.fromEntries(Object.entries(value).filter(([key]) => !wrong.includes(key)));
  return { ...sound, session: value.session, title: typeof value.title === 'string' ? value.title : '' };
}

/** A row with some fields changed; an undefined value takes its field away. */
export function patchRow(row: SessionRow, fields: Partial<SessionRow>): SessionRow {
  const patched = Object.fromEntries(Object.entries({ ...row, ...fields }).filter(([, value]) => value !== undefined));
  return sameJson(patched, row) ? row : (patched as unknown as SessionRow);
}

/** The rows of a list; what is none is left out. */
export const sessionRows = v.pipe(
  v.array(v.unknown()),
  v.transform((rows) => rows.flatMap((row) => readRow(row) ?? [])),
);
