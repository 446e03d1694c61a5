import { findPathWords } from '~/core/links/pathWords';
import { type Figure, timeOf } from './figures';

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

/** The path words of a long reply, against those of a tenth of it; by turns, as both are short for a busy machine. */
export async function shellPaths(): Promise<Figure[]> {
  const [few, many] = [read(40), read(400)];
  let [baseline, value] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let turn = 0; turn < 60; turn += 1) {
    baseline = Math.min(baseline, await timeOf(few, { calls: 20, rounds: 1 }));
    value = Math.min(value, await timeOf(many, { calls: 2, rounds: 1 }));
  }
  return [{ name: 'shell.paths', value, unit: 'ms', baseline }];
}
