import * as v from 'valibot';
import { fileLink, readBlob, remoteFileLimitMs } from '~/core/api/raw';
import { refusal } from '~/core/model/apiError';
import { type CallOptions, get, post, withQuery } from '~/core/net/call';
import { readAnswer, routedFetch } from '~/core/net/request';
import { knownMove } from '~/core/net/routing/moved';
import { requestServer, serverUrl, urlAt } from '~/core/net/routing/route';
import { currentServerBase } from '~/core/servers/serverBase';
import { flags, list, maybe, number, record, shownText, text } from '~/lib/data/fields';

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
export const fetchFolder = (where: { dir?: string; project?: string; path?: string }, options?: CallOptions) =>
  get(withQuery('/files', { dir: where.dir, project: where.project, path: where.path }), folder, options);

export const fetchServerFileText = (path: string, signal?: AbortSignal) =>
  get(withQuery('/files/read', { path, text: 1 }), fileText, signal);
export const fetchServerFile = (path: string, signal?: AbortSignal) =>
  readBlob(withQuery('/files/read', { path }), signal);

/** A temporary URL for a file on the current server. */
export async function fetchServerFileLink(path: string): Promise<string> {
  const server = currentServerBase();
  const { url } = await post('/files/link', { path }, fileLink, { server });
  return urlAt(url, knownMove(server) ?? server);
}

/**
 * Asks the server to download a chat's file from its network before it is opened. It may say so in any way, or send the file
 * itself. Only a web page may be a proxy's.
 */
export async function prepareRoomMedia(path: string, signal?: AbortSignal, session = ''): Promise<void> {
  const init = { signal, limitMs: remoteFileLimitMs, cache: 'no-store' } as const;
  const response = await routedFetch(withQuery(path, { ready: 1 }), init, requestServer(path, { session }));
  const isPage = response.headers.get('Content-Type')?.startsWith('text/html');
  if (!response.ok || isPage) throw refusal(response, await readAnswer(response, signal));
  void response.body?.cancel();
}

const pathEntry = v.object({
  /** "doc", "text", "image" or "video"; anything else opens in another app. */
  kind: text,
  path: v.string(),
  name: shownText,
  line: maybe(v.number()),
  type: maybe(v.string()),
});

/** A file mentioned in a message. */
export type PathEntry = v.InferOutput<typeof pathEntry>;

/** Resolves words of a conversation to files, keyed by word. */
export async function resolvePaths(session: string, paths: string[]): Promise<Record<string, PathEntry>> {
  const answer = v.object({ paths: record(pathEntry) });
  return (await post('/session/paths', { session, paths }, answer)).paths;
}

/** A temporary URL for a file of a conversation. */
export async function fetchSessionFileLink(session: string, path: string): Promise<string> {
  const { url } = await post('/session/file/link', { session, path }, fileLink);
  return serverUrl(url, session);
}
