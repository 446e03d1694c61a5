import { drawPieces } from './drawPieces';
import { inlineMarkdown, readTable } from './table';

/** A table that was written with bars. */
export function MessageTable({ source }: { source: string }) {
  const { head, alignments, rows } = readTable(source);
  const cells = (Cell: 'th' | 'td', texts: string[]) =>
    texts.map((text, column) => (
      <Cell key={String(column)} className={alignments[column]}>
        {drawPieces(inlineMarkdown(text))}
      </Cell>
    ));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: without the focus no key could scroll it
    <div className="table-scroll" tabIndex={0}>
      <table>
        <thead>
          <tr>{cells('th', head)}</tr>
        </thead>
        <tbody>
          {rows.map((texts, row) => (
            <tr key={String(row)}>{cells('td', texts)}</tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
