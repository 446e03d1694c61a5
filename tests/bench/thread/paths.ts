import { findPathWords } from '~/conversation/text/pathWords';
import { compareTenths, type Figure } from '../figures';

const paragraph = `The height is read in src/tides/parse.ts:42:7, and **once more** in _docs/tables.md_ (see ~/notes/plan.org).
Either half/whole hours or 2/3 of them were lost; ask ada@harbour.example, or https://harbour.example/tides/2026?from=1.
`;
const pathsInIt = 4;

/** Finds the path words of a reply that is this many paragraphs long. */
function read(paragraphs: number) {
  const reply = paragraph.repeat(paragraphs);
  return () => {
    const found = findPathWords(reply).length;
    if (found !== paragraphs * pathsInIt) throw new Error(`${found} path words were found.`);
  };
}

/** The path words of a long reply, against ten times those of a tenth of it. */
export async function shellPaths(): Promise<Figure[]> {
  return [await compareTenths('shell.paths', { run: read(400), calls: 2 }, { run: read(40), calls: 20 })];
}
