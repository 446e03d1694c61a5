/** A row that is in sight: its first words, and their distance from the top of the window. */
export interface SeenRow {
  words: string;
  at: number;
}

/** Where to look for a row, as shares of the window's height. */
const shares = [0.25, 0.5, 0.75];
const shortestWords = 3;

/** The texts in an element, each with the element that holds it. */
function* textsIn(root: Element): Generator<[words: string, holder: Element]> {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const words = text.nodeValue?.trim() ?? '';
    if (words.length >= shortestWords && text.parentElement) yield [words, text.parentElement];
  }
}

/** Some of the rows in sight in a scrolling element. */
export function rowsInSight(area: Element): SeenRow[] {
  return shares.flatMap((share) => {
    const hit = document.elementFromPoint(innerWidth / 2, innerHeight * share);
    // What lies over the content doesn't scroll with it.
    if (!hit?.parentElement?.closest('main') || !area.contains(hit.parentElement)) return [];
    const [text] = textsIn(hit.closest('li, section') ?? hit);
    return text ? [{ words: text[0], at: text[1].getBoundingClientRect().top }] : [];
  });
}

/**
 * The scroll position that shows rows where they were seen, which was at about `top`. Undefined if none of them is there.
 * One that has moved within its list is outvoted by the others.
 */
export function scrollTopFor(area: Element, rows: SeenRow[], top: number): number | undefined {
  const main = document.querySelector('main');
  if (!main || rows.length === 0) return undefined;
  const found = rows.map((): number[] => []);
  for (const [words, holder] of textsIn(main)) {
    for (const [index, row] of rows.entries()) {
      if (row.words !== words || !holder.checkVisibility()) continue;
      found[index]?.push(area.scrollTop + holder.getBoundingClientRect().top - row.at);
    }
  }
  const nearest = found.flatMap(
    (tops) => tops.sort((one, other) => Math.abs(one - top) - Math.abs(other - top))[0] ?? [],
  );
  return nearest.sort((one, other) => one - other)[Math.floor(nearest.length / 2)];
}
