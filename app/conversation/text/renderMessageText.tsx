import type { CSSProperties, ReactNode } from 'react';
import { showDirectionMarks } from '~/lib/text';
import { CodeBlock } from './CodeBlock';
import { cellPieces, messageBlocks, type Piece, paragraphPieces, readTable, writtenPieces } from './markedText';
import { OutsideLink } from './OutsideLink';
import { PathLink } from './PathLink';
import { isPathLike } from './pathWords';
import './text.css';

/** Line breaks are elements: the characters need a style, which most editors drop when text is pasted there. */
function renderLines(text: string, key = ''): ReactNode[] {
  return text.split('\n').flatMap((line, at) => {
    const place = `${key} ${at}`;
    return at === 0 ? [line] : [<br key={place} />, line];
  });
}

function renderPiece(piece: Piece, at: number): ReactNode {
  // A message grows at its end, so the index is a stable key.
  const key = String(at);
  switch (piece.as) {
    case 'link':
      return (
        <OutsideLink key={key} to={piece.target}>
          {piece.text}
        </OutsideLink>
      );
    case 'path':
      return <PathLink key={key} path={piece.path} text={piece.text} />;
    case 'strong':
      return <strong key={key}>{renderPieces(cellPieces(piece.text))}</strong>;
    case 'code':
      return (
        <code key={key} translate="no">
          {isPathLike(piece.text) ? <PathLink path={piece.text} /> : showDirectionMarks(piece.text)}
        </code>
      );
    default:
      return renderLines(piece.text, key);
  }
}

/** Renders runs of text as plain words, links, paths, bold text and code. */
const renderPieces = (pieces: Piece[]): ReactNode => pieces.flatMap(renderPiece);

const textOf = (piece: Piece): string => {
  if (piece.as === 'strong') return cellPieces(piece.text).map(textOf).join('');
  return piece.as === 'path' ? (piece.text ?? piece.path) : piece.text;
};

/** How wide a text is, in digits. A Chinese or Japanese character is as wide as two. */
const widthOf = (pieces: Piece[]) =>
  pieces
    .map(textOf)
    .join('')
    .replace(/[\u2e80-\uffee]/g, '00').length;

/** A Markdown table. */
function MessageTable({ source }: { source: string }) {
  const { head, alignments, rows } = readTable(source);
  const cells = (Cell: 'th' | 'td', texts: string[]) =>
    texts.map((text, column) => {
      const pieces = cellPieces(text);
      return (
        <Cell
          key={String(column)}
          className={alignments[column]}
          style={{ '--text-width': `${widthOf(pieces)}ch` } as CSSProperties}
        >
          {renderPieces(pieces)}
        </Cell>
      );
    });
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

/** Kerning and ligatures make the layout of a long run without blanks take seconds, so such text goes without. */
const hasLongRun = (text: string) => /(?<!\S)\S{200}/.test(text);

/** A component, so that the finished paragraphs of a growing message are parsed only once. */
function Paragraph({ text }: { text: string }) {
  const words = text.replace(/\n{2,}$/, '');
  const content = renderPieces(paragraphPieces(words));
  return (
    <>
      {hasLongRun(words) ? <span className="long-run">{content}</span> : content}
      {words !== text && (
        <>
          <br />
          <span className="paragraph-gap">{renderLines(text.slice(words.length + 1))}</span>
        </>
      )}
    </>
  );
}

/** What a person has written: its addresses become links, and nothing else changes. */
export function renderWrittenText(text: string): ReactNode {
  const content = renderPieces(writtenPieces(text));
  return hasLongRun(text) ? <span className="long-run">{content}</span> : content;
}

/** The text of a message with its links, files, code and tables. */
export const renderMessageText = (text: string): ReactNode =>
  messageBlocks(text).map(({ as, text: words }, at) => {
    const key = String(at);
    if (as === 'code') return <CodeBlock key={key} code={words} />;
    return as === 'table' ? <MessageTable key={key} source={words} /> : <Paragraph key={key} text={words} />;
  });
