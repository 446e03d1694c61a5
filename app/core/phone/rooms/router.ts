import * as v from 'valibot';
import { errorText } from '~/core/net/apiError';
import { requestSession } from '~/core/net/routing/route';
import { mayHaveCompanion } from '~/core/phone/companion/bridges';
import { isLocalChat, isPhoneSession } from '~/core/sessions/ids';
import { maybe, text } from '~/lib/data/fields';
import { isRecord } from '~/lib/data/records';
import { readPhoneRoom, tellPhoneReadAll } from './reading';
import { phoneRoomOf } from './roomIds';
import { defaultLogPage, emptyLog, phoneRoomLog } from './roomLog';
import { emptyRoomStream, phoneRoomStream } from './roomStream';
import { refuse, sendPhoneReply, submit } from './sending';

/** All fields that requests about a phone chat can carry. */
const requestBody = v.object({
  session: text,
  text,
  reply_to: text,
  id: text,
  key: text,
  why: text,
  mode: maybe(v.picklist(['open', 'reply', 'default'])),
});
type RequestBody = v.InferOutput<typeof requestBody>;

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
  if (key) await tellPhoneReadAll(session, id).catch(() => {});
  return Response.json({ ok: true, session, id, reactions: [] });
}

const roomRoutes: Record<string, (session: string, request: PhoneRequest) => Response | Promise<Response>> = {
  'GET /threads/events': (session, { signal }) => phoneRoomStream(session, signal),
  'GET /conversation/log': async (session, { query }) => {
    const limit = Number(query.get('limit')) || defaultLogPage;
    return Response.json(await phoneRoomLog(session, query.get('before') ?? '', limit));
  },
  'POST /reply': (session, { body }) => sendPhoneReply(session, body.text, body.reply_to),
  'POST /session/react': (session, { body }) => react(session, body),
  'POST /session/read': async (session, { body }) => Response.json(await readPhoneRoom(session, body)),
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
