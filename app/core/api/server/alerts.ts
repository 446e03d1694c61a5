import * as v from 'valibot';
import { rowFields } from '~/core/model/sessionRow';
import { type CallOptions, get, post, rawAnswer, slow, toServer, withQuery } from '~/core/net/call';
import { flag, type Id, id, list, maybe, number, text, texts } from '~/lib/data/fields';

/** Acknowledges an alert on the server that raised it. */
export const ackAlert = (id: Id, server: string) => post('/alerts/ack', { id }, rawAnswer, { server });

export const runAlertAction = (id: Id, action: Id, server: string) =>
  post('/alerts/action', { id, action }, v.object(texts('message', 'note')), { ...slow, server });

export const digest = v.object({
  /** The same for all digests of a kind, such as those of each morning. */
  id,
  /** Its own number. */
  n: maybe(id),
  title: text,
  changed_at: number,
  /** Absent until its recording is ready. */
  speech: maybe(v.object({ id, heard: flag })),
  /** The server it came from, where several are in use. */
  server: maybe(rowFields.server),
});

export type Digest = v.InferOutput<typeof digest>;

/** The summaries that the server has made, newest first, 60 at a time. */
export const fetchDigests = ({ id, before }: { id?: Id; before?: Id } = {}, options?: CallOptions) =>
  get(withQuery('/alerts/digests', { id, before }), v.object({ digests: list(digest) }), options);

export const fetchDigest = (n: number, signal?: AbortSignal, server?: string | null) =>
  get(withQuery('/alerts/digest', { n }), v.object({ digest: maybe(digest) }), { ...toServer(server), signal });
