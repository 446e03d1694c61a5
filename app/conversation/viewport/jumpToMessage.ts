import { firstHitRect, highlightTerms } from '~/conversation/find/highlightTerms';
import { fromBottom, onUserScroll } from './distance';

const waitMs = 8_000;
const centreMs = 1_500;
const flashMs = 2_600;
const highlightMs = 5_000;
const gapPx = 8;

/** A message to bring into view; another `n` asks for the same one again. */
export interface Jump {
  id: string;
  /** The search words to highlight in the message. */
  terms?: string[];
  n: number;
}

export const findRow = (view: HTMLElement, id: string) =>
  view.querySelector<HTMLElement>(`[data-mid="${CSS.escape(id)}"]`);

function centre(view: HTMLElement, row: HTMLElement, terms: readonly string[]): void {
  const box = firstHitRect(row, terms) ?? row.getBoundingClientRect();
  const offset = box.top - view.getBoundingClientRect().top + view.scrollTop;
  const above = Math.max(gapPx, (view.clientHeight - box.height) / 2);
  const top = Math.max(0, offset - above);
  if (Math.abs(view.scrollTop - top) > 2) view.scrollTop = top;
}

/**
 * Brings a message into the middle of the view and flashes it, with the search terms highlighted. It waits for a row
 * that is still loading, and holds it in place while the rows around it settle. Meanwhile it calls `onAway` in every
 * frame in which the view is not at the bottom. Returns a function that cancels it.
 */
export function JumpToMessage(view: HTMLElement, { id, terms = [] }: Jump, onAway: () => void): () => void {
  const asked = performance.now();
  let found: { row: HTMLElement; at: number } | undefined;
  let frame = 0;
  let removeHighlight = () => {};
  const stop = () => {
    cancelAnimationFrame(frame);
    stopListening();
  };
  const stopListening = onUserScroll(view, () => found && stop());
  const step = (now: number) => {
    const row = findRow(view, id);
    if (row && !found) {
      found = { row, at: now };
      row.classList.add('jump-hit');
      setTimeout(() => row.classList.remove('jump-hit'), flashMs);
      removeHighlight = highlightTerms(row, terms, highlightMs);
    }
    if (row) centre(view, row, terms);
    if (row && fromBottom(view) >= 1) onAway();
    const ends = found ? found.at + centreMs : asked + waitMs;
    if (now < ends) frame = requestAnimationFrame(step);
    else stop();
  };
  frame = requestAnimationFrame(step);
  return () => {
    stop();
    removeHighlight();
  };
}
