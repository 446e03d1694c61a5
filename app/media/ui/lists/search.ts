import { searchFold } from '~/lib/text';

/** Shorter texts are not sent to a catalogue's search. */
export const minSearchLength = 2;
/** How long the typing must pause before a catalogue is searched. */
export const searchDelayMs = 400;

/** People write "and" for "&", which doesn't count as it is a mark. */
const and = /^(and|und|och|et|y|e)$/;

/**
 * Returns a filter for the rows whose texts have every word of a query. Marks don't count, and blanks don't in the
 * texts: "acdc" finds "AC/DC". A row is folded once, not at every key.
 */
export function textFilter<Row extends object>(textsOf: (row: Row) => (string | undefined)[]) {
  const folded = new WeakMap<Row, string>();
  const foldedText = (row: Row) => {
    const text = folded.get(row) ?? searchFold(textsOf(row).join('\n')).replace(/[^\p{L}\p{N}\n]+/gu, '');
    folded.set(row, text);
    return text;
  };
  return (rows: Row[], query: string): Row[] => {
    // "E.T." and "9-1-1" are one word each: their single letters are in almost every title.
    const typed =
      searchFold(query)
        .replace(/[.-]/g, '')
        .match(/[\p{L}\p{N}]+/gu) ?? [];
    const words = typed.filter((word, at) => !at || !and.test(word));
    if (!words.length) return rows;
    return rows.filter((row) => {
      const text = foldedText(row);
      return words.every((word) => text.includes(word));
    });
  };
}
