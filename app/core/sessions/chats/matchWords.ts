import type { SessionRow } from '~/core/sessions/sessionRow';

/** A text as searches compare it: without accents, in lower case. */
export const searchFold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

export const searchWords = (query: string) => searchFold(query).split(/\s+/).filter(Boolean);

const lines = (...texts: (string | null | undefined)[]) => searchFold(texts.map((text) => text ?? '').join('\n'));

/** Whether a chat with people has all the words, in its title, its person's name or its recap. */
export function roomMatches({ contact, recap }: SessionRow, title: string, words: string[]): boolean {
  if (!words.length) return true;
  const text = lines(title, contact?.name, recap?.text);
  return words.every((word) => text.includes(word));
}

/** The same for a thread with its tags and project; a word such as "#garden" stands for just that tag. */
export function threadMatches({ tags = [], project, recap }: SessionRow, title: string, words: string[]): boolean {
  if (!words.length) return true;
  const text = lines(title, tags.join(' '), project, recap?.text);
  const folded = tags.map(searchFold);
  return words.every((word) => (/^#./.test(word) ? folded.includes(word.slice(1)) : text.includes(word)));
}
