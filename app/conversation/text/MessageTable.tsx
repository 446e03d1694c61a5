/*
 * Renders the source of a Markdown table as an HTML table that scrolls sideways: `readTable`
 * splits it into head, alignments and rows, and the text of each cell passes through `cellPieces`
 * to `renderPieces`.
 */
import { renderPieces } from './renderPieces';
import { cellPieces, readTable } from './table';

const renderInlineMarkdown = (text: string) => renderPieces(cellPieces(text));

/** A Markdown table. */
export function MessageTable({ source }: { source: string }) {
  const { head, alignments, rows } = readTable(source);
  // Head and body share this, so both take a column's class from the same index in `alignments`.
  const cells = (Cell: 'th' | 'td', texts: string[]) =>
    texts.map((text, column) => (
      <Cell key={String(column)} className={alignments[column]}>
        {renderInlineMarkdown(text)}
      </Cell>
    ));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it needs the focus to scroll by keyboard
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
