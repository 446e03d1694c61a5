import * as v from 'valibot';
import { type ChangeOptions, get, post, rawAnswer, withQuery } from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { flag, type Id, id, maybe, text } from '~/lib/data/fields';

const ask = v.object({
  ask: maybe(
    v.object({
      id: maybe(id),
      /** A phone has taken it. */
      taken: flag,
      /** The chat that the dictated words started, if any. */
      chat: text,
    }),
  ),
});

/** Asks the user's phone to listen in place of this device. */
export const askPhoneMic = (session: string | undefined, server: string) =>
  post('/mic/ask', { session }, ask, { server });

/** The status of a request; 404 if it no longer exists. */
export const fetchMicAsk = (id: Id, options?: RequestOptions) => get(withQuery('/mic/ask', { id }), ask, options);

export const cancelMicAsk = (id: Id, options: ChangeOptions) => post('/mic/cancel', { id }, rawAnswer, options);

export const answerMicAsk = (id: Id, session: string) => post('/mic/answer', { id, session });

/** Accepts a request from another server, and ends it there if that fails. */
export const answerMicAskAt = (id: Id, server: string) =>
  post('/mic/answer', { id }, rawAnswer, { server }).catch(() => cancelMicAsk(id, { server }));
