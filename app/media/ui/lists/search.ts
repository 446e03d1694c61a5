import { searchFold } from '~/lib/text';

/** Shorter texts are not sent to a catalogue's search. */
export const minSearchLength = 2;
/** How long the typing must pause before a catalogue is searched. */
export const searchDelayMs = 400;

/** Returns a filter for the rows in which one of some texts contains a query. A row is folded once, not at every key. */
export function textFilter<Row extends object>(textsOf: (row: Row) => string[]) {
  const folded = new WeakMap<Row, string>();
  const foldedText = (row: Row) => {
    const text = folded.get(row) ?? searchFold(textsOf(row).join('\n'));
    folded.set(row, text);
    return text;
  };
  return (rows: Row[], query: string): Row[] => {
    const wanted = searchFold(query.trim());
    return wanted ? rows.filter((row) => foldedText(row).includes(wanted)) : rows;
  };
}
