import * as v from 'valibot';
import { type QuietRule, rowFields, sessionRows } from '~/core/model/sessionRow';
import { get, post, save, slow, toServer, withQuery } from '~/core/net/call';
import { threadServer } from '~/core/net/routing/threadServers';
import { filledText, flag, given, type Id, idText, list, maybe, orNull, text, validItems } from '~/lib/data/fields';

/** The new value of a row's field. A server that doesn't tell it has done what it was asked. */
const orAsked = <T>(field: v.GenericSchema<unknown, T>, asked: NoInfer<T>) =>
  v.fallback(
    v.pipe(
      field,
      v.check((value) => value !== null),
    ),
    asked,
  );

export const setSessionArchived = (session: string, archived: boolean) =>
  save('/session/archive', { session, archived }, v.object({ archived: orAsked(v.boolean(), archived) }));

/** Mutes a chat until a time, or without an end (null); false unmutes it. */
export const setSessionMute = (session: string, until: number | null | false) =>
  save(
    '/session/mute',
    { session, muted: until !== false, until: until || undefined },
    v.object({ muted: orAsked(rowFields.muted, until !== false && { until }) }),
  );

const quietAnswer = v.object({ quiet: orNull(rowFields.quiet), quiet_rule: orNull(rowFields.quiet_rule) });

/** A time in seconds, null until the user turns it off, false to end it, or a rule. */
export type QuietChoice = number | null | false | QuietRule;

/**
 * Silences notifications for a thread's replies, starting at `at`. Whether a rule makes it quiet now, only the server can
 * tell; without its word `quiet` is undefined.
 */
export async function setSessionQuiet(session: string, choice: QuietChoice, at?: number) {
  const isRule = choice !== null && typeof choice === 'object';
  const told = await save(
    '/session/quiet',
    { session, ...(isRule ? { rule: choice } : { until: choice }), at },
    quietAnswer,
  );
  if (told.quiet || told.quiet_rule) return told;
  return isRule
    ? { quiet: undefined, quiet_rule: choice }
    : { quiet: choice === false ? null : { until: choice, at }, quiet_rule: null };
}

const namedRule = v.object({ rule: v.string(), source: text, label: text });

/** The rules that can keep a thread quiet, such as the user's shifts. */
export const fetchQuietRules = (signal?: AbortSignal, server?: string | null) =>
  get('/session/quiet', v.object({ rules: list(namedRule) }), { signal, ...toServer(server) });

/** Sets a reminder for a thread, or clears it (false). Until then the thread sorts as if last active at `held`. */
export const setSessionRemind = (session: string, at: number | false, held?: number) => {
  const asked = at === false ? null : { at, held: held ?? 0 };
  const answer = v.object({
    remind: orAsked(rowFields.remind, asked),
    reminded: given,
    quiet: maybe(rowFields.quiet),
  });
  return save('/session/remind', { session, at, held }, answer);
};

/** Sets a thread's issue state, or stops tracking it (null). `forge` also files the issue on the forge. */
export const setSessionIssue = (session: string, state: 'open' | 'done' | null, forge = false) =>
  post(
    '/session/issue',
    { session, state, forge: forge || undefined },
    v.object({ issue: orAsked(rowFields.issue, state && { state }) }),
    forge ? slow : undefined,
  );

const markAnswer = v.object({
  top: maybe(v.nullable(v.number())),
  marked_unread: maybe(v.boolean()),
  /** False when the mark did not reach the chat's own network. */
  carried: maybe(v.boolean()),
});

/** List marks to change: pinned to the top, unread. */
export interface MarkChange {
  top?: boolean;
  unread?: boolean;
}

export const markSession = (body: MarkChange & { session: string }) => save('/session/mark', body, markAnswer);

/** How much of a thread is read aloud: a speech level, or "default". The answer's `level` is the one that then applies. */
export const setSessionPriority = (session: string, level: string) =>
  save(
    '/session/priority',
    { session, level },
    v.object({
      priority: v.fallback(v.boolean(), ['auto', 'interrupt'].includes(level)),
      level: v.fallback(filledText, level),
      own: v.fallback(v.boolean(), level !== 'default'),
    }),
  );

export const setSessionSealed = (session: string, sealed: boolean) =>
  save('/session/seal', { session, sealed }, v.object({ sealed: orAsked(v.boolean(), sealed) }), slow);

const moveAnswer = v.object({
  /** The move is deferred; `why_waiting` gives the reason. */
  pending: given,
  move_pending: orNull(rowFields.move_pending),
  project: text,
  cwd: maybe(v.string()),
  why_waiting: text,
  restarted: flag,
  /** Why the files could not be moved. */
  folder_error: text,
});

/** Moves a thread to another project. */
export const moveSession = (session: string, target: { project: string }) =>
  post('/session/move', { session, ...target }, moveAnswer, slow);
export const cancelSessionMove = (session: string) => post('/session/move/cancel', { session });

const readModeAnswer = v.object({
  /** When read receipts are sent: "open" or "reply". Empty when the server doesn't say. */
  mode: text,
  /** The mode was chosen for this chat alone. */
  own: flag,
  /** The id of the newest message that was reported as read. */
  up_to: maybe(idText),
});
export type ReadAnswer = v.InferOutput<typeof readModeAnswer>;

/** Marks a chat as read (`why` names the trigger), or sets when read receipts are sent. */
export const postSessionRead = (
  body: { session: string } & ({ why: string; id?: string } | { mode: 'open' | 'reply' | 'default' }),
) => save('/session/read', body, readModeAnswer);

/** `asked` are the tags that hold if the answer has none. */
const tagsAnswer = (asked: string[] = []) => v.object({ tags: v.fallback(validItems(v.string()), asked) });

/** `auto`: the tags the server assigned automatically. `hold`: these are a new chat's initial tags. */
export const setSessionTags = (session: string, tags: string[], auto?: string[], hold?: boolean) =>
  save('/session/tags', { session, tags, auto, hold: hold || undefined }, tagsAnswer(tags));
export const suggestSessionTags = (session: string) => post('/session/tags/suggest', { session }, tagsAnswer(), slow);

const tagsInUse = v.object({ tags: list(v.object({ tag: v.string() })) });

/** All tags in use, on the server that holds the session. */
export const fetchTags = (session = '', signal?: AbortSignal) =>
  get('/tags', tagsInUse, { signal, ...toServer(threadServer(session)) });

/** The chats that one server lists, with their tags. */
export const fetchServerChats = async (server: string, older: boolean) =>
  (await get(withQuery('/targets', { history: older && 'all' }), v.object({ sessions: sessionRows }), { server }))
    .sessions;

/** The tags of a person, which all chats with them carry. */
export const setContactTags = (contact: Id, tags: string[], session: string) =>
  save('/contacts/tags', { contact, tags }, tagsAnswer(tags), { session });
