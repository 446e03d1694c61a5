import type { ReactNode } from 'react';
import type { TextRanges } from '~/core/search/searchAnswer';
import './highlight.css';

/** A text with the given ranges marked. Ranges that are empty, overlap an earlier one or lie outside are skipped. */
export function HighlightedText({ text, match = [] }: { text: string; match?: TextRanges }) {
  const pieces: ReactNode[] = [];
  let done = 0;
  for (const [start, end] of match.toSorted(([one], [other]) => one - other)) {
    if (start < done || end <= start || start >= text.length) continue;
    pieces.push(
      text.slice(done, start),
      <mark key={start} className="search-hit">
        {text.slice(start, end)}
      </mark>,
    );
    done = end;
  }
  return [...pieces, text.slice(done)];
}
