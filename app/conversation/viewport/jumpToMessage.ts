import { firstHitRect, highlightTerms } from '~/conversation/find/highlightTerms';
import { type KeptPlace, RowsInSight } from './keptPlaces';

const flashMs = 2_600;
const highlightMs = 5_000;
const gapPx = 8;

/** A message to bring into view; another `n` asks for the same one again. */
export interface Jump {
  /** Empty while the message is still being looked for. */
  id: string;
  /** The search words to highlight in the message. */
  terms?: string[];
  n: number;
}

export const findRow = (view: HTMLElement, id: string) =>
  view.querySelector<HTMLElement>(`[data-mid="${CSS.escape(id)}"]`);

/**
 * A message in the middle of the view, until the user scrolls away from it. When its row appears, it flashes, with the
 * search terms highlighted. Until then, the rows in sight stay.
 */
export class JumpedTo implements KeptPlace {
  private isFound = false;
  private readonly before: RowsInSight;
  private removeHighlight = () => {};

  constructor(
    private readonly view: HTMLElement,
    private readonly jump: Jump,
    private readonly onFound: () => void,
  ) {
    this.before = new RowsInSight(view);
  }

  top(): number {
    const { view, jump } = this;
    const row = jump.id ? findRow(view, jump.id) : null;
    if (!row) return this.before.top();
    if (!this.isFound) this.mark(row);
    const { top, height } = firstHitRect(row, jump.terms ?? []) ?? row.getBoundingClientRect();
    const above = Math.max(gapPx, (view.clientHeight - height) / 2);
    return view.scrollTop + top - view.getBoundingClientRect().top - above;
  }

  moved(by: number): boolean {
    return !this.isFound && this.before.moved(by);
  }

  end(): void {
    this.removeHighlight();
  }

  private mark(row: HTMLElement): void {
    this.isFound = true;
    row.classList.add('jump-hit');
    setTimeout(() => row.classList.remove('jump-hit'), flashMs);
    this.removeHighlight = highlightTerms(row, this.jump.terms ?? [], highlightMs);
    this.onFound();
  }
}
