import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, slow, withQuery } from '~/core/net/call';
import { flag, maybe, number, text, texts } from '~/lib/data/fields';

const doc = v.object({
  ...texts('path', 'title', 'text'),
  /** When it was last written. */
  mtime: number,
  /** The last edit by an agent; it can be undone. */
  last_edit: maybe(v.object({ sha: v.string(), at: number, subject: text })),
});

/** A document of the server, with its text. */
export type DocRecord = v.InferOutput<typeof doc>;

export const fetchDoc = (path: string, options?: CallOptions) => get(withQuery('/doc/read', { path }), doc, options);

/** Fetches a document, omitting its text if unchanged since the given time. */
export const fetchDocIfChanged = (path: string, since: number, options?: CallOptions) =>
  get(withQuery('/doc/read', { path, since }), v.object({ ...doc.entries, unchanged: flag }), options);

interface DocNote {
  line: number;
  text: string;
}

/**
 * Asks an agent to answer, rewrite or annotate. A response without a session means the request went to a desktop
 * terminal.
 */
export const askAboutDoc = (
  path: string,
  { action = 'ask', text: ask = '', line, notes }: { action?: string; text?: string; line?: number; notes?: DocNote[] },
  options: { server: string },
) => {
  const body = { path, action, text: ask, line, notes: notes?.map(({ line, text }) => ({ line, text })) };
  return post('/doc/ask', body, v.object({ session: text }), { ...slow, ...options });
};

/** Undoes an agent's last edit, and returns its description. */
export const undoDocEdit = (path: string, sha: string, options: ChangeOptions) =>
  post('/doc/undo', { path, sha }, v.object({ undone: text }), options);

/** The documents of a folder or of a project. */
export const fetchDocs = (
  { path, project = '', session }: { path?: string; project?: string; session?: string },
  signal?: AbortSignal,
) => get(withQuery('/docs', { ...(path ? { path } : { project }), session: session || false }), rawAnswer, signal);
