import type { ReactNode } from 'react';
import { isPathLike } from '~/core/links/pathWords';
import { CodeBlock } from './CodeBlock';
import { messagePieces } from './markedText';
import { PathLink } from './PathLink';
import type { Piece } from './pieces';
import { inlineMarkdown, readTable } from './table';
import './text.css';

function MessageTable({ source }: { source: string }) {
  const { head, alignments, rows } = readTable(source);
  const cells = (Cell: 'th' | 'td', texts: string[]) =>
    texts.map((text, column) => (
      <Cell key={String(column)} className={alignments[column]}>
        {draw(inlineMarkdown(text))}
      </Cell>
    ));
  return (
    <div className="table-scroll">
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

function drawPiece(piece: Piece, at: number): ReactNode {
  // A message grows at its end, so a piece is known by its place.
  const key = String(at);
  switch (piece.as) {
    case 'link':
      return (
        <a key={key} className="msg-link" href={piece.target} target="_blank" rel="noreferrer">
          {piece.text}
        </a>
      );
    case 'path':
      return <PathLink key={key} path={piece.path} text={piece.text} />;
    case 'strong':
      return <strong key={key}>{piece.text}</strong>;
    case 'code':
      return <code key={key}>{isPathLike(piece.text) ? <PathLink path={piece.text} /> : piece.text}</code>;
    case 'block':
      return <CodeBlock key={key} code={piece.text} />;
    case 'table':
      return <MessageTable key={key} source={piece.text} />;
    default:
      return piece.text;
  }
}

const draw = (pieces: Piece[]) => pieces.map(drawPiece);

/** The text of a message with its links, files, code and tables. */
export const renderMessageText = (text: string): ReactNode => draw(messagePieces(text));
