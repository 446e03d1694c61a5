import { posix } from 'node:path';
import { orgHeadingPattern } from '../../../../app/organiser/note/orgText';
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { addDocumentSamples } from '../../samples/documents';
import { defineSubject } from '../../subject';
import { files } from '../conversation/files';
import { startThread } from '../conversation/newChat';

const orgFolder = '/home/ada/org';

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

const levelOf = (line: string) => orgHeadingPattern.exec(line)?.groups?.stars?.length ?? Number.POSITIVE_INFINITY;

/** An Org file, or the heading on line `at` (counted from 1) with everything under it. */
export function readNote(server: StandIn, path: string, at: number): TitledText {
  const whole = readDocument(server, path);
  if (!at) return whole;
  const [heading = '', ...after] = whole.text.split('\n').slice(at - 1);
  if (!orgHeadingPattern.test(heading)) throw new HttpError(409, 'That heading is no longer there.');
  const end = after.findIndex((line) => levelOf(line) <= levelOf(heading));
  const text = [heading, ...(end < 0 ? after : after.slice(0, end))].join('\n');
  return { title: heading.replace(/^\*+\s+([A-Z]{4,}\s+)?|\s+:\S+:$/g, ''), text };
}

/** Documents and Org files, which lie on the disk of the `files` subject, and questions about them. */
export const documents = defineSubject({
  state: () => ({ chats: [] as { path: unknown; at: number; session: string; title: string }[] }),
  routes: (state, server) => [
    get('/doc/read', ({ query }) => {
      const path = query.get('path') ?? '';
      return { path, ...readDocument(server, path) };
    }),
    post('/doc/ask', ({ body }) => ({ session: startThread(server, String(body.text)).row.session })),
    get('/org/read', ({ query }) => {
      const path = query.get('path') ?? '';
      const at = Number(query.get('at'));
      const chats = state.chats.filter((chat) => chat.path === path && chat.at === at);
      return { ...readNote(server, path, at), chats };
    }),
    post('/org/ask', ({ body }) => {
      const { session, title } = startThread(server, String(body.text)).row;
      state.chats.unshift({ path: body.path, at: Number(body.at ?? 0), session, title });
      return { session };
    }),
    get('/org/search', ({ query }) => {
      const words = (query.get('q') ?? '').toLowerCase();
      const paths = [...server.state(files).disk.keys()].filter((path) => path.endsWith('.org'));
      const notes = paths.map((path) => ({ path, title: readDocument(server, path).title }));
      return { items: notes.filter(({ title }) => title.toLowerCase().includes(words)) };
    }),
  ],
  samples: (_, server) => addDocumentSamples(server),
});
