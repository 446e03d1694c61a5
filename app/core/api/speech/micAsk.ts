import * as v from 'valibot';
import { get, post, toServer, whole } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import type { RequestOptions } from '~/core/net/request';
import { flag, type Id, id, maybe, text } from '~/lib/data/fields';

const ask = v.object({
  ask: maybe(
    v.object({
      id: maybe(id),
      /** A phone has taken it. */
      taken: flag,
      /** The chat that its words went to, when they began one. */
      chat: text,
    }),
  ),
});

/** Asks the user's phone to listen in place of this device. */
export const askPhoneMic = (session?: string) => post('/mic/ask', { session }, ask);

/** How a request stands; 404 once it is gone. */
export const fetchMicAsk = (id: Id, signal?: AbortSignal) => get(withQuery('/mic/ask', { id }), ask, signal);

export const cancelMicAsk = (id: Id, options?: RequestOptions) => post('/mic/cancel', { id }, whole, options);

export const answerMicAsk = (id: Id, session?: string) => post('/mic/answer', { id, session });

/** Takes a request that came from another server, and ends it there when that fails. */
export const answerMicAskAt = (id: Id, server?: string | null) =>
  post('/mic/answer', { id }, whole, toServer(server)).catch(() => cancelMicAsk(id, toServer(server)));
