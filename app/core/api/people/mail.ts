import * as v from 'valibot';
import { readBlob } from '~/core/api/raw';
import { type ChangeOptions, encoded, filled, get, post, rawAnswer, slow, withQuery } from '~/core/net/call';
import { flag, flags, type Id, id, list, maybe, number, text } from '~/lib/data/fields';

interface MailListOptions {
  folder?: string;
  account?: string;
  q?: string;
  offset?: number;
  limit?: number;
  /** False leaves out how many there are of each kind. */
  counts?: boolean;
}

export const fetchMailThreads = (options: MailListOptions = {}, signal?: AbortSignal) => {
  const { folder, account, q, offset, limit, counts } = options;
  const query = { ...filled({ folder, account, q, offset, limit }), counts: counts === false && '0' };
  return get(withQuery('/mail/threads', query), rawAnswer, signal);
};

const mailThread = v.looseObject({
  messages: list(v.looseObject({ id, unread: flag })),
  subject: text,
  ...flags('starred', 'unread'),
});

/** A mail thread; 404 if it no longer exists. */
export const fetchMailThread = (thread: Id, signal?: AbortSignal) =>
  get(encoded`/mail/threads/${thread}`, mailThread, signal);

const message = v.looseObject({
  text,
  html: text,
  /** The user wrote it. */
  mine: flag,
  attachments: list(v.object({ part: id, name: text, size: number })),
});

/** One mail. Pictures from outside are left out unless asked for: they tell the sender that it was read. */
export const fetchMailMessage = (
  id: Id,
  { images = false, html = false }: { images?: boolean; html?: boolean } = {},
  signal?: AbortSignal,
) => get(withQuery('/mail/message', { id, images: images && 1, format: html && 'html' }), message, signal);

export const fetchMailAttachment = (id: Id, part: Id, signal?: AbortSignal) =>
  readBlob(withQuery('/mail/attachment', { id, part }), signal);

const sender = v.looseObject({ address: text });
const replyDraft = v.looseObject({ accounts: list(sender), from: maybe(sender) });

/** What a reply begins with: the quoted mail, and the address it goes out from. */
export const fetchMailReplyDraft = (
  id: Id,
  { all = false, from }: { all?: boolean; from?: string } = {},
  signal?: AbortSignal,
) => get(withQuery('/mail/reply', { id, all: all && 1, from: from || false }), replyDraft, signal);

export const sendMailReply = (reply: { id: Id; text: string; all: boolean; from: string }, options: ChangeOptions) =>
  post('/mail/reply', reply, rawAnswer, { ...slow, ...options });

interface MailTarget {
  thread: Id;
}

export const moveMail = (target: MailTarget, to: string, options: ChangeOptions) =>
  post('/mail/move', { ...target, to }, rawAnswer, options);

export const tagMail = (
  target: MailTarget,
  { add = [], remove = [] }: { add?: string[]; remove?: string[] },
  options: ChangeOptions,
) => post('/mail/tag', { ...target, add, remove }, rawAnswer, options);

export const fetchMailSettings = (signal?: AbortSignal) => get('/settings/mail', rawAnswer, signal);
export const saveMailSettings = (change: object, options: ChangeOptions) =>
  post('/settings/mail', change, rawAnswer, { ...slow, ...options });

/** Searches the mail providers directly, for mail the server hasn't stored. */
export const searchRemoteMail = (q: string, account?: string, signal?: AbortSignal) =>
  get(withQuery('/mail/remote/search', { q, account: account || false }), rawAnswer, signal);

/** Imports a mail found by a remote search. */
export const fetchRemoteMail = (
  { account, folder, uid }: { account: string; folder: string; uid: Id },
  options: ChangeOptions,
) => post('/mail/remote/fetch', { account, folder, uid }, v.object({ id }), { ...slow, ...options });

export const sayMail = (id: Id, options: ChangeOptions) => post('/mail/say', { id }, rawAnswer, options);
