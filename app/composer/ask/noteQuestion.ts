import { serverKeyAt } from '~/core/net/routing/byServer';
import { boxOf } from '~/core/sessions/drafts/box';

/** A place in a note: the heading's line; 0 for the whole file. */
export interface NotePlace {
  path: string;
  at: number;
}

/** The box for questions about a heading. Each has its own. */
export const noteBoxKey = (server: string, { path, at }: NotePlace) => `(note) ${serverKeyAt(server)} ${path}#${at}`;

/** Brings the words about a heading to its new place. Another heading may stand at the old one. */
export function moveNoteQuestion(server: string, from: NotePlace, to: NotePlace): void {
  const box = boxOf(noteBoxKey(server, from));
  const message = box.message();
  if (!message.text.trim()) return;
  boxOf(noteBoxKey(server, to)).put(message);
  box.take();
}
