import { createContext } from 'react';
import { firstHitRect, highlightTerms } from '~/conversation/find/highlightTerms';
import { readTab, writeTab } from '~/lib/storage';
import { type KeptPlace, laidOutBox, RowsInSight, topOfLine } from './keptPlaces';

/** The first message in sight, or a line of it, and how far below the top of the view that begins. */
export interface ReaderPlace {
  id: string;
  line?: number;
  offset: number;
}

const keyOf = (historyKey: string) => `mivora.place.${historyKey}.row`;

/** Remembers where the user was reading when they left a conversation. Without a place, it opens at its end again. */
export const saveReaderPlace = (historyKey: string, place?: ReaderPlace): void =>
  writeTab(keyOf(historyKey), place ? `${place.offset.toFixed(1)}/${place.line ?? ''} ${place.id}` : '');

export function savedReaderPlace(historyKey: string): ReaderPlace | undefined {
  const [, offset, line, id] = /^(-?[\d.]+)(?:\/(\d*))? (.+)$/.exec(readTab(keyOf(historyKey))) ?? [];
  return id ? { id, line: line ? Number(line) : undefined, offset: Number(offset) } : undefined;
}

const flashMs = 2_600;
const highlightMs = 5_000;
const gapPx = 8;

/** A message to bring into view; another `n` asks for the same one again. */
export interface Jump {
  /** Empty while the message is still being looked for. */
  id: string;
  /** The search words to highlight in the message. */
  terms?: string[];
  /** Where it belongs, for a user who comes back. Others see it flash in the middle. */
  place?: ReaderPlace;
  n: number;
  /** Ends the search. */
  stop?: () => void;
}

/** The jump that the view follows, for what hides the words. */
export const JumpContext = createContext<Jump | null>(null);

export const findRow = (view: HTMLElement, id: string) =>
  view.querySelector<HTMLElement>(`[data-mid="${CSS.escape(id)}"]`);

/**
 * A message in the middle of the view, until the user scrolls away from it. When its row appears, it flashes, with the
 * search terms highlighted. Until then, the rows in sight stay.
 */
export class JumpedTo implements KeptPlace {
  private isFound = false;
  /** Where its text begins on the screen. */
  private y: number | undefined;
  private readonly before: RowsInSight;
  private removeHighlight = () => {};

  constructor(
    private readonly view: HTMLElement,
    private readonly jump: Jump,
    /** Where the user has come from. Who leaves before the message is there comes back to that. */
    readonly from: ReaderPlace | undefined,
    private readonly onFound: () => void,
  ) {
    this.before = new RowsInSight(view);
  }

  top(): number {
    const { view, jump } = this;
    const row = jump.id && !this.isLeft ? findRow(view, jump.id) : null;
    if (!row) return this.before.top();
    if (!this.isFound) this.mark(row);
    const { top: start, bottom: end } = view.getBoundingClientRect();
    if (jump.place) return view.scrollTop + topOfLine(row, jump.place.line) - jump.place.offset - start;
    const box = laidOutBox(row);
    const { top, height } = firstHitRect(row, jump.terms ?? []) ?? box;
    // Later it stays there, unless a keyboard comes over it.
    if (this.y === undefined || this.y > end) this.y = start + Math.max(gapPx, (view.clientHeight - height) / 2);
    return view.scrollTop + top - this.y;
  }

  /** The user has moved on before the message was there. */
  get isLeft(): boolean {
    return !this.isFound && this.before.isLeft;
  }

  get isAwaited(): boolean {
    return !this.isFound && !this.isLeft;
  }

  moved(by: number): boolean {
    return !this.isFound && this.before.moved(by);
  }

  end(): void {
    this.removeHighlight();
  }

  private mark(row: HTMLElement): void {
    this.isFound = true;
    this.onFound();
    if (this.jump.place) return;
    row.classList.add('jump-hit');
    setTimeout(() => row.classList.remove('jump-hit'), flashMs);
    this.removeHighlight = highlightTerms(row, this.jump.terms ?? [], highlightMs);
  }
}
