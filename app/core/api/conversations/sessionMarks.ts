import * as v from 'valibot';
import { get, post, save, toServer } from '~/core/api/call';
import { threadServer } from '~/core/net/routing/threadServers';
import { type QuietRule, rowFields } from '~/core/sessions/rows/sessionRow';
import { flag, given, list, maybe, orNull, text } from '~/lib/data/fields';

// A server that only acknowledges a change, without the new value, has done what it was asked.

export const setSessionArchived = (session: string, archived: boolean) =>
  save('/session/archive', { session, archived }, v.object({ archived: v.fallback(v.boolean(), archived) }));

/** Mutes a chat until a time, or without an end (null); false unmutes it. */
export const setSessionMute = (session: string, until: number | null | false) =>
  save(
    '/session/mute',
    { session, muted: until !== false, until: until || undefined },
    v.object({ muted: v.fallback(rowFields.muted, until !== false && { until }) }),
  );

const quietAnswer = v.object({ quiet: orNull(rowFields.quiet), quiet_rule: orNull(rowFields.quiet_rule) });

/** A time in seconds, null until the user turns it off, false to end it, or a rule. */
export type QuietChoice = number | null | false | QuietRule;

/** Silences notifications for a thread's replies, starting at `at`. */
export function setSessionQuiet(session: string, choice: QuietChoice, at?: number) {
  const chosen = choice && typeof choice === 'object' ? { rule: choice } : { until: choice };
  return save('/session/quiet', { session, ...chosen, at }, quietAnswer);
}

const namedRule = v.object({ rule: v.string(), source: text, label: text });

/** The rules that can keep a thread quiet, such as the user's shifts. */
export const fetchQuietRules = (signal?: AbortSignal, server?: string | null) =>
  get('/session/quiet', v.object({ rules: list(namedRule) }), { signal, ...toServer(server) });

/** Sets a reminder for a thread, or clears it (false). Until then the thread sorts as if last active at `held`. */
export const setSessionRemind = (session: string, at: number | false, held?: number) => {
  const asked = at === false ? null : { at, held: held ?? 0 };
  const answer = v.object({
    remind: v.fallback(rowFields.remind, asked),
    reminded: given,
    quiet: orNull(rowFields.quiet),
  });
  return save('/session/remind', { session, at, held }, answer);
};

/** Sets a thread's issue state, or stops tracking it (null). `forge` also files the issue on the forge. */
export const setSessionIssue = (session: string, state: 'open' | 'done' | null, forge = false) =>
  post('/session/issue', { session, state, forge: forge || undefined }, v.object({ issue: orNull(rowFields.issue) }));

const markAnswer = v.object({
  top: orNull(v.number()),
  marked_unread: flag,
  /** False when the mark did not reach the chat's own network. */
  carried: maybe(v.boolean()),
});

/** List marks to change: pinned to the top, unread. */
export interface MarkChange {
  top?: boolean;
  unread?: boolean;
}

export const markSession = (body: MarkChange & { session: string }) => save('/session/mark', body, markAnswer);

const speechAnswer = v.object({ priority: given, level: text, own: flag });

/** How much of a thread is read aloud: a speech level, or "default". */
export const setSessionPriority = (session: string, level: string) =>
  save('/session/priority', { session, level }, speechAnswer);

export const setSessionSealed = (session: string, sealed: boolean) =>
  save('/session/seal', { session, sealed }, v.object({ sealed: v.fallback(v.boolean(), sealed) }));

const moveAnswer = v.object({
  /** The move is deferred; `why_waiting` gives the reason. */
  pending: given,
  move_pending: orNull(rowFields.move_pending),
  project: maybe(v.string()),
  cwd: maybe(v.string()),
  why_waiting: text,
  restarted: flag,
  /** Why the files could not be moved. */
  folder_error: text,
});

/** Moves a thread to another project. */
export const moveSession = (session: string, target: { project: string }) =>
  post('/session/move', { session, ...target }, moveAnswer);
export const cancelSessionMove = (session: string) => post('/session/move/cancel', { session });

const readModeAnswer = v.object({
  /** When read receipts are sent: "open" or "reply". Empty when the server doesn't say. */
  mode: text,
  /** The mode was chosen for this chat alone. */
  own: flag,
  /** The id of the newest message that was reported as read. */
  up_to: maybe(v.string()),
});
export type ReadAnswer = v.InferOutput<typeof readModeAnswer>;

/** Marks a chat as read (`why` names the trigger), or sets when read receipts are sent. */
export const postSessionRead = (
  body: { session: string } & ({ why: string; id?: string } | { mode: 'open' | 'reply' | 'default' }),
) => save('/session/read', body, readModeAnswer);

const tagsAnswer = v.object({ tags: list(v.string()) });

/** `auto`: the tags the server assigned automatically. `hold`: these are a new chat's initial tags. */
export const setSessionTags = (session: string, tags: string[], auto?: string[], hold?: boolean) =>
  save('/session/tags', { session, tags, auto, hold: hold || undefined }, tagsAnswer);
export const suggestSessionTags = (session: string) => post('/session/tags/suggest', { session }, tagsAnswer);

const tagsInUse = v.object({ tags: list(v.object({ tag: v.string() })) });

/** All tags in use, on the server that holds the session. */
export const fetchTags = (session = '', signal?: AbortSignal) =>
  get('/tags', tagsInUse, { signal, ...toServer(threadServer(session)) });

/** The tags of a person, which all chats with them carry. */
export const setContactTags = (contact: string, tags: string[], session: string) =>
  save('/contacts/tags', { contact, tags }, tagsAnswer, { session });
