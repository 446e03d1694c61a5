import * as v from 'valibot';
import { text } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';

const key = 'mivora.chat.welcome';
const note = v.object({ base: text, title: text, text: v.string() });

/** What a server says to a device that has just been paired with it. */
export type WelcomeNote = v.InferOutput<typeof note>;

/** Stores a note until the user has read it. Blank notes are ignored. */
export function keepWelcomeNote({ base, title, text }: WelcomeNote): void {
  if (text.trim()) writeStored(key, JSON.stringify({ base, title: title.slice(0, 200), text: text.slice(0, 2_000) }));
}

export const readWelcomeNote = (): WelcomeNote | null => parseStored(readStored(key), v.nullable(note), null);
export const clearWelcomeNote = () => writeStored(key, '');
