import type { SessionRow } from '~/core/sessions/sessionRow';

/** Normalises a text for searching: lower case, without accents. */
export const searchFold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

export const searchWords = (query: string) => searchFold(query).split(/\s+/).filter(Boolean);

const lines = (...texts: (string | null | undefined)[]) => searchFold(texts.map((text) => text ?? '').join('\n'));

/** Whether a chat with people has all the words, in its title, its person's name or its recap. */
export function roomMatches({ contact, recap }: SessionRow, title: string, words: string[]): boolean {
  if (!words.length) return true;
  const text = lines(title, contact?.name, recap?.text);
  return words.every((word) => text.includes(word));
}

/** Whether a thread matches all the words, including its tags and project; "#garden" matches only that tag. */
export function threadMatches({ tags = [], project, recap }: SessionRow, title: string, words: string[]): boolean {
  if (!words.length) return true;
  const text = lines(title, tags.join(' '), project, recap?.text);
  const folded = tags.map(searchFold);
  return words.every((word) => (/^#./.test(word) ? folded.includes(word.slice(1)) : text.includes(word)));
}
