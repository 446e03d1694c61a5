import { randomUUID } from 'node:crypto';
import { posix } from 'node:path';
import { nowSeconds } from '~/lib/time';
import { Bytes, HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { addDocumentSamples, tideGuidePath } from '../../samples/documents';
import { defineSubject } from '../../subject';
import { files } from '../conversation/files';
import { startThread } from '../conversation/newChat';

/** Org files are named by their path below it. */
export const orgFolder = '/home/ada/org';

/** A text with its title, as it is shown and read aloud. */
export interface TitledText {
  title: string;
  text: string;
}

function readText(server: StandIn, path: string): string {
  const file = server.state(files).disk.get(posix.resolve(orgFolder, path));
  if (!file) throw new HttpError(404, 'no such file');
  return file.data.toString();
}

export function readDocument(server: StandIn, path: string): TitledText {
  const text = readText(server, path);
  return { title: /^(?:#|#\+title:) (.*)/m.exec(text)?.[1] ?? '', text };
}

/** What an agent makes of a paragraph. An empty text removes it. */
const changes: Record<string, (paragraph: string, words: string) => string> = {
  rewrite: (paragraph, words) => `${paragraph} (${words})`,
  shorten: (paragraph) => paragraph.replace(/([.!?])\s.*/s, '$1'),
  expand: (paragraph) => `${paragraph} In other words: ${paragraph}`,
  plainer: (paragraph) => `Put plainly: ${paragraph}`,
  delete: () => '',
};
const changeMs = 1_500;

interface Edit {
  sha: string;
  at: number;
  subject: string;
  /** The text before it. */
  before: string;
}

interface DocumentsState {
  /** The edits by agents that can be undone, by document. */
  edits: Map<string, Edit[]>;
  /** Each text as it was last read, with the time when it was found changed. */
  read: Map<string, { text: string; mtime: number }>;
}

const write = (server: StandIn, path: string, text: string) =>
  server.state(files).disk.set(path, new Bytes(Buffer.from(text), 'text/markdown'));

function changeParagraph(text: string, line: number, change: (paragraph: string) => string): string {
  const lines = text.split('\n');
  const length = lines.slice(line).findIndex((each) => !each.trim());
  const paragraph = lines.slice(line, length < 0 ? undefined : line + length);
  const changed = change(paragraph.join('\n'));
  // The blank line goes with a paragraph that is removed.
  lines.splice(line, paragraph.length + (changed ? 0 : 1), ...(changed ? [changed] : []));
  return lines.join('\n');
}

/** Starts an agent that changes a paragraph a little later. */
function startEdit({ edits }: DocumentsState, server: StandIn, { path: asked, action, line, text }: Json) {
  const path = String(asked);
  const change = changes[String(action)];
  if (!change) throw new HttpError(400, 'unknown action');
  const subject = `${action} line ${Number(line) + 1} of ${posix.basename(path)}`;
  server.timers.after(changeMs, () => {
    const before = readText(server, path);
    write(
      server,
      path,
      changeParagraph(before, Number(line), (paragraph) => change(paragraph, String(text))),
    );
    edits.set(path, [...(edits.get(path) ?? []), { sha: randomUUID(), at: nowSeconds(), subject, before }]);
  });
  return startThread(server, String(text) || subject);
}

/** Documents, which lie on the disk of the `files` subject, and questions about them. */
export const documents = defineSubject({
  state: (): DocumentsState => ({ edits: new Map(), read: new Map() }),
  routes: (state, server) => [
    get('/doc/read', ({ query }) => {
      const path = query.get('path') ?? '';
      const { title, text } = readDocument(server, path);
      const last = state.read.get(path);
      const mtime = last?.text === text ? last.mtime : nowSeconds();
      state.read.set(path, { text, mtime });
      if (Number(query.get('since')) >= mtime) return { unchanged: true };
      return { path, title, text, mtime, last_edit: state.edits.get(path)?.at(-1) };
    }),
    post('/doc/ask', ({ body }) => {
      const { row } = body.action === 'ask' ? startThread(server, String(body.text)) : startEdit(state, server, body);
      return { session: row.session };
    }),
    post('/doc/undo', ({ body }) => {
      const path = String(body.path);
      const edits = state.edits.get(path) ?? [];
      const last = edits.at(-1);
      if (!last || last.sha !== body.sha) throw new HttpError(409, 'The document has changed since.');
      write(server, path, last.before);
      state.edits.set(path, edits.slice(0, -1));
      return { undone: last.subject };
    }),
  ],
  samples(state, server) {
    addDocumentSamples(server);
    const before = readText(server, tideGuidePath).split('\n## What is still open')[0] ?? '';
    state.edits.set(tideGuidePath, [
      { sha: randomUUID(), at: nowSeconds(), subject: 'Say what is still open', before },
    ]);
  },
});
