const letter = /\p{L}/u;

/** The initials of the first and last word of a name. */
export function initialsOf(name: string): string {
  const letters = name.split(/\s+/).flatMap((word) => letter.exec(word)?.[0] ?? []);
  if (!letters[0]) return '#';
  return [letters[0], ...letters.slice(1).slice(-1)].join('').toUpperCase();
}

const shades = 6;

/** Which of the disc colours a person has, the same on every device. */
export function shadeOf(id: string): number {
  let hash = 0;
  for (const character of id) hash = (hash * 31 + character.charCodeAt(0)) % 2 ** 32;
  return hash % shades;
}
