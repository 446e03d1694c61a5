import type { ReactNode } from 'react';
import { CodeBlock } from './CodeBlock';
import { drawPieces } from './drawPieces';
import { MessageTable } from './MessageTable';
import { messageStretches, paragraphPieces } from './markedText';
import './text.css';

/** A component, so that the finished paragraphs of a growing message are read only once. */
function Paragraph({ text }: { text: string }) {
  const words = text.replace(/\n{2,}$/, '');
  return (
    <>
      {drawPieces(paragraphPieces(words))}
      {words !== text && <span className="paragraph-gap">{'\n'}</span>}
    </>
  );
}

/** The text of a message with its links, files, code and tables. */
export const renderMessageText = (text: string): ReactNode =>
  messageStretches(text).map(({ as, text: words }, at) => {
    const key = String(at);
    if (as === 'code') return <CodeBlock key={key} code={words} />;
    return as === 'table' ? <MessageTable key={key} source={words} /> : <Paragraph key={key} text={words} />;
  });
