import * as v from 'valibot';
import { get, post, rawAnswer } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { fileLink, fileLinkLimitMs, readBlob } from '~/core/api/raw';
import { requestServer, urlAt } from '~/core/net/routing/route';
import { flags, list, number, text } from '~/lib/data/fields';

/** A file as text; `size` is in bytes. */
const fileText = v.object({ text, ...flags('binary', 'truncated'), size: number });
export type FileText = v.InferOutput<typeof fileText>;

export const fetchSessionFileText = (session: string, path: string, signal?: AbortSignal) =>
  get(withQuery('/session/file', { session, path, text: 1 }), fileText, signal);
export const fetchSessionFile = (session: string, path: string, signal?: AbortSignal) =>
  readBlob(withQuery('/session/file', { session, path }), signal);

const folder = v.looseObject({
  /** Breadcrumbs from the root to this folder. */ crumbs: list(v.looseObject({ path: text })),
});

/** Lists a folder on the server; 404 or 403 if it can't be shown. */
export const fetchFolder = (where: { dir?: string; project?: string; path?: string }, signal?: AbortSignal) =>
  get(withQuery('/files', { dir: where.dir, project: where.project, path: where.path }), folder, signal);

export const fetchServerFileText = (path: string, signal?: AbortSignal) =>
  get(withQuery('/files/read', { path, text: 1 }), fileText, signal);
export const fetchServerFile = (path: string, signal?: AbortSignal) =>
  readBlob(withQuery('/files/read', { path }), signal);

/** A temporary URL for a file on the server. */
export async function fetchServerFileLink(path: string): Promise<string> {
  const { url } = await post('/files/link', { path }, fileLink, { limitMs: fileLinkLimitMs });
  return urlAt(url, requestServer('/files/link'));
}

/** Asks the server to download a chat's file from its network before it is opened. */
export const prepareRoomMedia = (path: string, signal?: AbortSignal, session = '') =>
  get(withQuery(path, { ready: 1 }), rawAnswer, { signal, at: requestServer(path, { session }) ?? undefined });
