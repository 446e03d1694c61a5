/** The longest beginning of a title that still fits with "…" after it, cut between words where one is near. */
export function shortenTitle(title: string, fits: (text: string) => boolean): string {
  const letters = [...title];
  if (letters.length < 2 || fits(title)) return title;
  const prefix = (length: number) => letters.slice(0, length).join('');
  let low = 1;
  let high = letters.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(`${prefix(middle).trimEnd()}…`)) low = middle;
    else high = middle - 1;
  }
  const lastSpace = letters.lastIndexOf(' ', low - 1);
  return `${prefix(lastSpace > low / 2 ? lastSpace : low).replace(/[\s,.;:…]+$/, '')}…`;
}
