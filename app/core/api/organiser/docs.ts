import * as v from 'valibot';
import { get, post, whole } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { flag, maybe, number, text, texts } from '~/lib/data/fields';

const doc = v.object({
  ...texts('path', 'title', 'text'),
  /** When it was last written. */
  mtime: number,
  /** The last change that an agent made; it can be taken back. */
  last_edit: maybe(v.object({ sha: v.string(), at: number })),
});

/** A document of the server, with its text. */
export type DocRecord = v.InferOutput<typeof doc>;

export const fetchDoc = (path: string, signal?: AbortSignal) => get(withQuery('/doc/read', { path }), doc, signal);

/** The same, without its text when it is still the one of that time. */
export const fetchDocIfChanged = (path: string, since: number, signal?: AbortSignal) =>
  get(withQuery('/doc/read', { path, since }), v.object({ ...doc.entries, unchanged: flag }), signal);

interface DocNote {
  line: number;
  text: string;
}

/** Has an agent answer, rewrite or annotate. No session in the answer: the request went to a terminal of the desk. */
export const askAboutDoc = (
  path: string,
  { action = 'ask', text: ask = '', line, notes }: { action?: string; text?: string; line?: number; notes?: DocNote[] },
) => {
  const plainNotes = notes?.map(({ line, text }) => ({ line, text }));
  return post('/doc/ask', { path, action, text: ask, line, notes: plainNotes }, v.object({ session: text }));
};

/** Takes an agent's last change back; answers what it was about. */
export const undoDocEdit = (path: string, sha: string) => post('/doc/undo', { path, sha }, v.object({ undone: text }));

/** The documents of a folder or of a project. */
export const fetchDocs = (
  { path, project = '', session }: { path?: string; project?: string; session?: string },
  signal?: AbortSignal,
) => get(withQuery('/docs', { ...(path ? { path } : { project }), session: session || false }), whole, signal);
