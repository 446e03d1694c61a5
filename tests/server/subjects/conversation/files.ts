import { randomUUID } from 'node:crypto';
import { posix } from 'node:path';
import { type Bytes, HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { addFileSamples } from '../../samples/files';
import { defineSubject } from '../../subject';

export interface FilesState {
  /** The server's files by absolute path: projects' files and uploads. */
  disk: Map<string, Bytes>;
  /** The media of chats, served at `/room/media/<id>`. */
  roomMedia: Map<string, Bytes>;
  /** The files that links were made for, by signature. */
  signed: Map<string, Bytes>;
  /** The answers of POST `/link/preview`, by address. */
  previews: Map<string, { title: string; url?: string; embeddable?: boolean }>;
  /** Whether the server can work out routes. */
  router: boolean;
}

function find<T>(all: Map<string, T>, key: unknown): T {
  const found = all.get(String(key));
  if (!found) throw new HttpError(404, 'no such file');
  return found;
}

function kindOf(path: string, type: string): string {
  if (/\.(md|org)$/.test(path)) return 'doc';
  return /^(text|image|video)\//.exec(type)?.[1] ?? 'other';
}

function asText({ data }: Bytes) {
  const binary = data.includes(0);
  return { text: binary ? '' : data.toString(), binary, truncated: false, size: data.length };
}

/** What a word of a message names, such as "src/app.ts:12", seen from a thread's folder. */
function pathEntry({ disk }: FilesState, folder: string, word: string) {
  const [, name = '', line] = /^(.*?)(?:(?::|#L)(\d+).*)?$/.exec(word) ?? [];
  const path = posix.resolve(folder, name.replace(/^~/, '/home/ada'));
  const type = disk.get(path)?.contentType;
  return type && { kind: kindOf(path, type), path, name: posix.basename(path), type, line: Number(line) || undefined };
}

const folderOf = (server: StandIn, session: unknown) => String(server.thread(String(session)).row.cwd ?? '/');

/** Reading files: path words, text files, signed links, uploads and the media of chats. Also what the cards ask. */
export const files = defineSubject({
  state: (): FilesState => ({
    disk: new Map(),
    roomMedia: new Map(),
    signed: new Map(),
    previews: new Map(),
    router: false,
  }),
  routes: (state, server) => [
    post('/session/paths', ({ body }) => {
      const words = Array.isArray(body.paths) ? body.paths.map(String) : [];
      const entries = words.map((word) => [word, pathEntry(state, folderOf(server, body.session), word)]);
      return { paths: Object.fromEntries(entries.filter(([, entry]) => entry)) };
    }),
    ...['/session/file', '/files/read', '/upload'].map((path) =>
      get(path, ({ query }) => {
        const file = find(state.disk, query.get('path'));
        return query.has('text') ? asText(file) : file;
      }),
    ),
    ...['/session/file/link', '/files/link', '/upload/link'].map((path) =>
      post(path, ({ body }) => {
        const signature = randomUUID();
        state.signed.set(signature, find(state.disk, body.path));
        return { url: `/signed/${encodeURIComponent(posix.basename(String(body.path)))}?sig=${signature}` };
      }),
    ),
    get('/signed/:name', ({ query }) => find(state.signed, query.get('sig')), { public: true }),
    get('/room/media/:id', ({ params, query }) => {
      const media = find(state.roomMedia, params.id);
      return query.has('ready') ? { ready: true } : media;
    }),
    post('/link/preview', ({ body }) => state.previews.get(String(body.url)) ?? {}),
    get('/map/route', () => {
      if (!state.router) throw new HttpError(404, 'no router');
    }),
  ],
  samples: addFileSamples,
});
