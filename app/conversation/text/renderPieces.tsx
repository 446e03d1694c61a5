import type { ReactNode } from 'react';
import { isPathLike } from '~/core/links/pathWords';
import { showDirectionMarks } from '~/lib/text';
import { OutsideLink } from './OutsideLink';
import { PathLink } from './PathLink';
import type { Piece } from './pieces';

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
      return <strong key={key}>{piece.text}</strong>;
    case 'code':
      return (
        <code key={key}>
          {isPathLike(piece.text) ? <PathLink path={piece.text} /> : showDirectionMarks(piece.text)}
        </code>
      );
    default:
      return piece.text;
  }
}

/** Renders runs of text as plain words, links, paths, bold text and code. */
export const renderPieces = (pieces: Piece[]): ReactNode => pieces.map(renderPiece);
