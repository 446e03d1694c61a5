import { matchRanges } from '~/core/search/matchWords';
import './highlight.css';

const highlightName = 'search-hit';

function* occurrences(element: Element, terms: readonly string[]): Generator<Range> {
  if (!terms.length) return;
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    for (const [start, end] of matchRanges(node.nodeValue ?? '', terms)) {
      const range = document.createRange();
      range.setStart(node, start);
      range.setEnd(node, end);
      yield range;
    }
  }
}

/** The screen rectangle of the first visible occurrence of a term inside an element. */
export function firstHitRect(element: Element, terms: readonly string[]): DOMRect | null {
  for (const range of occurrences(element, terms)) {
    const box = range.getBoundingClientRect();
    if (box.width > 0 || box.height > 0) return box;
  }
  return null;
}

/** Highlights the terms inside an element for a while, without changing the DOM. Returns a function that ends it. */
export function highlightTerms(element: Element, terms: readonly string[], durationMs: number): () => void {
  const ranges = 'highlights' in CSS ? [...occurrences(element, terms)] : [];
  if (!ranges.length) return () => {};
  const highlight = new Highlight(...ranges);
  CSS.highlights.set(highlightName, highlight);
  const remove = () => {
    clearTimeout(timer);
    if (CSS.highlights.get(highlightName) === highlight) CSS.highlights.delete(highlightName);
  };
  const timer = setTimeout(remove, durationMs);
  return remove;
}
