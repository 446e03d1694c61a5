import * as v from 'valibot';
import { get, post, rawAnswer, slow, toServer, withQuery } from '~/core/net/call';
import { type Id, id, list, maybe, texts } from '~/lib/data/fields';

/** Acknowledges an alert on the server that raised it. */
export const ackAlert = (id: Id, server: string) => post('/alerts/ack', { id }, rawAnswer, { server });

export const runAlertAction = (id: Id, action: Id, server: string) =>
  post('/alerts/action', { id, action }, v.object(texts('message', 'note')), { ...slow, server });

const digest = v.looseObject({ id });

/** The summaries that the server has made, newest first, 60 at a time. */
export const fetchDigests = ({ id, before }: { id?: Id; before?: Id } = {}, signal?: AbortSignal) =>
  get(withQuery('/alerts/digests', { id, before }), v.object({ digests: list(digest) }), signal);

export const fetchDigest = (n: number, signal?: AbortSignal, server?: string | null) =>
  get(withQuery('/alerts/digest', { n }), v.object({ digest: maybe(digest) }), { ...toServer(server), signal });
