import type { ReactNode } from 'react';
import { CodeBlock } from './CodeBlock';
import { MessageTable } from './MessageTable';
import { messageBlocks, paragraphPieces } from './markedText';
import { renderPieces } from './renderPieces';
import './text.css';

/** Kerning and ligatures make the layout of a long run without blanks take seconds, so such text goes without. */
const hasLongRun = (text: string) => /(?<!\S)\S{200}/.test(text);

/** A component, so that the finished paragraphs of a growing message are parsed only once. */
function Paragraph({ text }: { text: string }) {
  const words = text.replace(/\n{2,}$/, '');
  const content = renderPieces(paragraphPieces(words));
  return (
    <>
      {hasLongRun(words) ? <span className="long-run">{content}</span> : content}
      {words !== text && <span className="paragraph-gap">{'\n'}</span>}
    </>
  );
}

/** The text of a message with its links, files, code and tables. */
export const renderMessageText = (text: string): ReactNode =>
  messageBlocks(text).map(({ as, text: words }, at) => {
    const key = String(at);
    if (as === 'code') return <CodeBlock key={key} code={words} />;
    return as === 'table' ? <MessageTable key={key} source={words} /> : <Paragraph key={key} text={words} />;
  });
