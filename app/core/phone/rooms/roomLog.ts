import * as v from 'valibot';
import type { MediaPart, MessagePart, ServerMessage } from '~/core/model/messageTypes';
import type { SessionRow } from '~/core/model/sessionRow';
import { askCompanion } from '~/core/phone/companion/bridges';
import { phoneMediaRef } from '~/core/phone/companion/media';
import { lastStatus, phoneNetworkOf } from '~/core/phone/companion/status';
import { flag, list, maybe, number, text, texts } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { phoneRoomOf } from './roomIds';

const phoneEvent = v.object({
  event_id: v.string(),
  /** The companion's cursor for paging back from this event. */
  cursor: text,
  ...texts('msgtype', 'body', 'sender', 'sender_name', 'reply_to'),
  content: maybe(
    v.object({
      ...texts('url', 'filename', 'body'),
      info: maybe(
        v.object({
          thumbnail_url: text,
          mimetype: maybe(v.string()),
          size: maybe(v.number()),
          w: maybe(v.number()),
          h: maybe(v.number()),
          /** Milliseconds, like `ts`. */
          duration: maybe(v.number()),
        }),
      ),
    }),
  ),
  reactions: list(v.object({ key: v.string(), count: number, senders: list(v.string()) })),
  ts: number,
  own: flag,
  redacted: flag,
});

/** A message as the companion gives it. */
type PhoneEvent = v.InferOutput<typeof phoneEvent>;

const messagesAnswer = v.object({ messages: list(phoneEvent), next_before: v.optional(v.unknown()) });

/** Messages of a room, the newest first. */
export const fetchRoomEvents = async (room: string, limit: number, before = '') =>
  v.parse(messagesAnswer, await askCompanion('messages', { room, limit, before }));

/** The companion's paging cursor, by event. */
const cursors = new Map<string, string>();

const mediaKinds: Record<string, MediaPart['kind']> = {
  'm.image': 'image',
  'm.sticker': 'image',
  'm.video': 'video',
  'm.audio': 'audio',
  'm.file': 'file',
};

function partsOf({ msgtype, body, content }: PhoneEvent): MessagePart[] {
  const kind = own(mediaKinds, msgtype);
  if (!kind || !content?.url) return body ? [{ type: 'text', text: body }] : [];
  const { thumbnail_url: thumbnail, ...info } = content.info ?? {};
  // With a file name beside it, the body is what was written for the file.
  const caption = content.filename && content.body !== content.filename ? content.body : '';
  return [
    {
      type: 'media',
      kind,
      url: phoneMediaRef(content.url),
      ...(thumbnail && { thumb: phoneMediaRef(thumbnail) }),
      name: content.filename || content.body,
      text: '',
      ...info,
    },
    ...(caption ? [{ type: 'text' as const, text: caption }] : []),
  ];
}

/** Converts a phone chat message to the server's format. */
function phoneEventToMessage(event: PhoneEvent, user: string): ServerMessage {
  const { event_id: id, own, sender, sender_name: name, reactions } = event;
  cursors.set(id, event.cursor);
  return {
    id,
    role: own ? 'user' : 'assistant',
    at: Math.floor(event.ts / 1000),
    parts: partsOf(event),
    spoken: null,
    turn: { running: false },
    ...(!own && { sender: { id: sender, name }, peer: { name } }),
    ...(event.redacted && { retracted: true }),
    ...(reactions.length && {
      reactions: reactions.map(({ key, count, senders }) => ({ key, count, mine: senders.includes(user), by: [] })),
    }),
    ...(event.reply_to && { reply_to: { id: event.reply_to } }),
  };
}

/** Each chat's title and network from the last list. */
const listed = new Map<string, Pick<SessionRow, 'title' | 'network'>>();

export function rememberPhoneRooms(rows: SessionRow[]): void {
  for (const { session, title, network } of rows) listed.set(session, { title, network });
}

/** An empty log, for a chat whose messages are stored elsewhere. */
export const emptyLog = (session: string) => ({
  ok: true,
  session,
  lines: [],
  messages: [] as ServerMessage[],
  older: false,
  pending: false,
  working: null,
  approval: null,
  suggestion: '',
});

export const defaultLogPage = 50;

/** A phone chat's log in the server's format; with `before`, the messages before that one. */
export async function phoneRoomLog(session: string, before = '', limit = defaultLogPage) {
  const room = phoneRoomOf(session);
  const status = await lastStatus();
  const { messages, next_before: next } = await fetchRoomEvents(room, limit, cursors.get(before));
  const { title = '', network = phoneNetworkOf(status) } = listed.get(session) ?? {};
  return {
    ...emptyLog(session),
    room: { id: room, name: title, members: [], network },
    messages: messages.reverse().map((event) => phoneEventToMessage(event, status.user_id)),
    older: Boolean(next),
  };
}
