import * as v from 'valibot';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { delegation } from '~/core/model/sessionRow';
import { get, post, rawAnswer, slow, withQuery } from '~/core/net/call';
import { flag, type Id, id, idText, list, maybe, orNull, text, texts } from '~/lib/data/fields';

const member = v.object({
  id: v.fallback(idText, ''),
  name: text,
  you: flag,
  contact: maybe(v.object({ id: idText, name: text })),
});
export type RoomMember = v.InferOutput<typeof member>;

const room = v.fallback(v.object({ name: text, group: flag, members: list(member) }), {
  name: '',
  group: false,
  members: [],
});

/** A room's name and people. */
export const fetchRoom = async (session: string, signal?: AbortSignal) =>
  v.parse(room, (await fetchConversationLog(session, signal, { messages: false, limit: 1 })).room);

/** Renames a group chat, and returns the resulting name. */
export const renameGroup = (session: string, name: string) =>
  post('/session/group', { session, name }, v.object({ name: text }), slow);
export const leaveGroup = (session: string) => post('/session/leave', { session }, rawAnswer, slow);

const delegateAgent = v.object({ id, ...texts('name', 'role'), /** It may send by itself. */ send: flag });

/** The agents that can reply on the user's behalf in a chat, and the active delegation. */
export const fetchDelegate = (session: string, signal?: AbortSignal) =>
  get(
    withQuery('/room/delegate', { session }),
    v.object({ agents: list(delegateAgent), delegate: orNull(delegation) }),
    signal,
  );

/** Without hours (0) the agent answers until the user takes it back. */
export async function startDelegate(body: { session: string; agent: Id; mode: 'draft' | 'send'; hours: number }) {
  const started = await post('/room/delegate', body, v.object({ delegate: orNull(delegation), why: text }));
  const { delegate } = started.delegate ? started : await fetchDelegate(body.session).catch(() => started);
  return { ...started, delegate };
}
export const endDelegate = (session: string) => post('/room/delegate/end', { session });
