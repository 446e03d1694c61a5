import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { delegation } from '~/core/sessions/sessionRow';
import { flag, list, orNull, text, texts } from '~/lib/data/fields';

/** Renames a group chat, and returns the resulting name. */
export const renameGroup = (session: string, name: string) =>
  post('/session/group', { session, name }, v.object({ name: text }));
export const leaveGroup = (session: string) => post('/session/leave', { session });

const delegateAgent = v.object({ id: v.string(), ...texts('name', 'role'), /** It may send by itself. */ send: flag });
export type DelegateAgent = v.InferOutput<typeof delegateAgent>;

/** The agents that can reply on the user's behalf in a chat, and the active delegation. */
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
