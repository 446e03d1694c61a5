import * as v from 'valibot';
import { forgetPhoneFile, resolvePhoneFile } from '~/core/cache/phoneFiles';
import { readReceiptMode, setRoomReadMode } from '~/core/device/readMode';
import { errorText } from '~/core/model/apiError';
import { isLocalChat, isPhoneSession } from '~/core/model/ids';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import { requestSession } from '~/core/net/routing/route';
import { askCompanion, mayHaveCompanion } from '~/core/phone/companion/bridges';
import { companionVersion } from '~/core/phone/companion/state';
import { translate } from '~/i18n/runtime';
import { flag, maybe, text } from '~/lib/data/fields';
import { isRecord } from '~/lib/data/records';
import { phoneRoomOf } from './roomIds';
import { defaultLogPage, emptyLog, fetchRoomEvents, phoneRoomLog } from './roomLog';
import { emptyRoomStream, phoneRoomStream } from './roomStream';

/** All fields that requests about a phone chat can carry. */
const requestBody = v.object({
  session: text,
  text,
  reply_to: text,
  /** The message that is reacted to, or the last one that was read. */
  id: text,
  key: text,
  /** What the user did to read it: "open", or anything that shows that they have dealt with it. */
  why: text,
  mode: maybe(v.picklist(['open', 'reply', 'default'])),
  unread: maybe(v.boolean()),
});
type RequestBody = v.InferOutput<typeof requestBody>;

const newestEvent = async (room: string) => (await fetchRoomEvents(room, 1)).messages[0]?.event_id;

/** The last message of each room that a read receipt was sent for. */
const readUpTo = new Map<string, string>();

/** Sends a read receipt for a message, or else for the newest one, to a phone chat's network. Resolves to that message. */
export async function tellPhoneRead(session: string, id?: string): Promise<string | undefined> {
  const room = phoneRoomOf(session);
  if (!room || !mayHaveCompanion()) return undefined;
  const event = id || (await newestEvent(room));
  if (!event) return undefined;
  await askCompanion('read', { room, event });
  readUpTo.set(room, event);
  return event;
}

/** Records that a phone chat was read, and sends a receipt if the room's mode calls for one. */
async function readPhoneRoom(session: string, { id, why, mode: chosen }: RequestBody) {
  const room = phoneRoomOf(session);
  if (chosen) setRoomReadMode(room, chosen);
  const { mode, own } = readReceiptMode(room);
  const isTold = (id || why) && (why !== 'open' || mode === 'open');
  const read = (isTold && (await tellPhoneRead(session, id))) || null;
  return { ok: true, session, mode, own, read, up_to: readUpTo.get(room) };
}

const refuse = (status: number, error: string) => Response.json({ ok: false, error }, { status });

const outcome = v.object({ error: text, queued: flag });

/** Sends through the companion. A message that it only queued counts as sent. */
async function submit(
  method: 'send' | 'sendMedia' | 'react',
  request: object,
): Promise<{ queued: boolean; refusal?: Response }> {
  const { error, queued } = v.parse(outcome, await askCompanion(method, request));
  return { queued, refusal: error && !queued ? refuse(502, error) : undefined };
}

const sent = (session: string, queued: boolean) =>
  Response.json({ ok: true, session, pane: null, opened: false, submitted: true, queued });

/** Sends files to a phone chat. The first one carries the text and the reply reference. */
async function sendPhoneMedia(
  session: string,
  words: string,
  references: string[],
  replyTo: string,
): Promise<Response> {
  if ((await companionVersion()) < 3) return refuse(400, translate('composer.phoneMediaUpdate'));
  const files = await Promise.all(references.map(resolvePhoneFile));
  if (files.includes(null)) return refuse(400, translate('composer.phoneFileGone'));
  const room = phoneRoomOf(session);
  let anyQueued = false;
  for (const [at, file] of files.entries()) {
    const carried = at ? { caption: '', replyTo: '' } : { caption: words, replyTo };
    const { queued, refusal } = await submit('sendMedia', { room, ...file, ...carried });
    if (refusal) return refusal;
    anyQueued ||= queued;
  }
  references.forEach(forgetPhoneFile);
  return sent(session, anyQueued);
}

/** Sends a message, which names its files a line each, into a phone chat. */
async function sendPhoneReply(session: string, message: string, replyTo: string): Promise<Response> {
  const { words, files } = splitSharedFiles(message);
  if (files.length) return sendPhoneMedia(session, words, files, replyTo);
  const { queued, refusal } = await submit('send', { room: phoneRoomOf(session), text: message, replyTo });
  return refusal ?? sent(session, queued);
}

/** A request's body; invalid JSON reads as empty. */
export function readBody(body: unknown): Record<string, unknown> {
  try {
    const read: unknown = typeof body === 'string' ? JSON.parse(body) : null;
    return isRecord(read) ? read : {};
  } catch {
    return {};
  }
}

interface PhoneRequest {
  query: URLSearchParams;
  body: RequestBody;
  signal?: AbortSignal | null;
}

async function react(session: string, { id, key }: RequestBody): Promise<Response> {
  const { refusal } = await submit('react', { room: phoneRoomOf(session), event: id, key });
  if (refusal) return refusal;
  // Removing a reaction doesn't imply that the chat was read.
  if (key) {
    const newest = await newestEvent(phoneRoomOf(session)).catch(() => undefined);
    await tellPhoneRead(session, newest || id).catch(() => {});
  }
  return Response.json({ ok: true, session, id, reactions: [] });
}

const roomRoutes: Record<string, (session: string, request: PhoneRequest) => Response | Promise<Response>> = {
  'GET /threads/events': (session, { signal }) => phoneRoomStream(session, signal),
  'GET /conversation/log': async (session, { query }) => {
    const limit = Number(query.get('limit')) || defaultLogPage;
    const log = await phoneRoomLog(session, query.get('before') ?? '', limit);
    // The companion can't look a message up, so whoever asks for one pages back to it.
    return Response.json(query.has('around') ? { ...log, around: { found: true }, newer: true } : log);
  },
  'POST /reply': (session, { body }) => sendPhoneReply(session, body.text, body.reply_to),
  'POST /session/react': (session, { body }) => react(session, body),
  'POST /session/read': async (session, { body }) => Response.json(await readPhoneRoom(session, body)),
  // This device knows what was seen. Nobody keeps any other mark.
  'POST /session/mark': (session, { body }) =>
    body.unread === false ? Response.json({ ok: true, session, marked_unread: false }) : refuse(404, 'no such route'),
};

/** For a chat whose messages are on another phone. */
const emptyRoutes: typeof roomRoutes = {
  'GET /threads/events': (session, { signal }) => emptyRoomStream(session, signal),
  'GET /conversation/log': (session) => Response.json(emptyLog(session)),
};

/** Handles a request about a chat on this phone, as a server would. Never rejects. */
export async function phoneRouter(path: string, { method = 'GET', body, signal }: RequestInit = {}): Promise<Response> {
  const { pathname, searchParams: query } = new URL(path, 'http://phone');
  const request = { query, body: v.parse(requestBody, readBody(body)), signal };
  const session = requestSession(path, request.body);
  const served = isPhoneSession(session) && mayHaveCompanion() ? roomRoutes : {};
  const routes = isLocalChat(session) ? emptyRoutes : served;
  const answer = routes[`${method} ${pathname.replace(/^\/threads\/[^/]+\/events$/, '/threads/events')}`];
  if (!answer) return refuse(404, 'no such route');
  try {
    return await answer(session, request);
  } catch (error) {
    return refuse(503, errorText(error));
  }
}
