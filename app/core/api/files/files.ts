import * as v from 'valibot';
import { get, post, whole } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { readBlob } from '~/core/api/raw';
import { requestServer, urlAt } from '~/core/net/routing/route';
import { fileLink, flags, list, number, text } from '~/lib/data/fields';

/** A file as text; `size` is in bytes. */
const fileText = v.object({ text, ...flags('binary', 'truncated'), size: number });
export type FileText = v.InferOutput<typeof fileText>;

export const fetchSessionFileText = (session: string, path: string, signal?: AbortSignal) =>
  get(withQuery('/session/file', { session, path, text: 1 }), fileText, signal);
export const fetchSessionFile = (session: string, path: string, signal?: AbortSignal) =>
  readBlob(withQuery('/session/file', { session, path }), signal);

const folder = v.looseObject({
  /** The way to the folder, from the top. */ crumbs: list(v.looseObject({ path: text })),
});

/** A folder of the server; 404 and 403 mean that it has none there to show. */
export const fetchFolder = (where: { dir?: string; project?: string; path?: string }, signal?: AbortSignal) =>
  get(withQuery('/files', { dir: where.dir, project: where.project, path: where.path }), folder, signal);

export const fetchServerFileText = (path: string, signal?: AbortSignal) =>
  get(withQuery('/files/read', { path, text: 1 }), fileText, signal);
export const fetchServerFile = (path: string, signal?: AbortSignal) =>
  readBlob(withQuery('/files/read', { path }), signal);

/** An address at which a file of the server can be opened for a while. */
export async function fetchServerFileLink(path: string): Promise<string> {
  const { url } = await post('/files/link', { path }, fileLink);
  return urlAt(url, requestServer('/files/link'));
}

/** Has the server fetch a file of a chat from the chat's network, before it is opened. */
export const prepareRoomMedia = (path: string, signal?: AbortSignal, session = '') =>
  get(withQuery(path, { ready: 1 }), whole, { signal, at: requestServer(path, { session }) ?? undefined });
