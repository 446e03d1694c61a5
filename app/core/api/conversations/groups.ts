import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { flag, list, orNull, text, texts } from '~/lib/data/fields';

/** Names a group chat, and answers the name that it has now. */
export const renameGroup = (session: string, name: string) =>
  post('/session/group', { session, name }, v.object({ name: text }));
export const leaveGroup = (session: string) => post('/session/leave', { session });

const delegation = v.object({
  ...texts('name', 'agent'),
  /** "draft" when the user sends what the agent writes, "send" when it sends by itself. */
  mode: text,
  /** The agent's own thread. */
  session: text,
  /** In seconds; without an end until the user takes it back. */
  until: orNull(v.number()),
});

/** An agent that answers in a chat with people for the user. */
export type Delegation = v.InferOutput<typeof delegation>;

const delegateAgent = v.object({ id: v.string(), ...texts('name', 'role'), /** It may send by itself. */ send: flag });
export type DelegateAgent = v.InferOutput<typeof delegateAgent>;

/** Who can answer in a chat for the user, and who does now. */
export const fetchDelegate = (session: string, signal?: AbortSignal) =>
  get(
    withQuery('/room/delegate', { session }),
    v.object({ agents: list(delegateAgent), delegate: orNull(delegation) }),
    signal,
  );

/** Without hours (0) the agent answers until the user takes it back. */
export const startDelegate = (body: { session: string; agent: string; mode: 'draft' | 'send'; hours: number }) =>
  post('/room/delegate', body, v.object({ delegate: orNull(delegation), why: text }));
export const endDelegate = (session: string) => post('/room/delegate/end', { session });
