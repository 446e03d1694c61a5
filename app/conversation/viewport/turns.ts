const insetPx = 8;
/** Positions this close count as equal, since a scroll rarely ends on the exact pixel. */
export const slackPx = 2;
/** A jump this soon after another starts from that one's target, not from the view's current position. */
const stepMs = 700;

/** One of the user's own messages, and where it begins in the scrolled content. */
export interface Turn {
  row: HTMLElement;
  top: number;
}

export function userMessageTops(view: HTMLElement): Turn[] {
  const rows = [...view.querySelectorAll<HTMLElement>('.msg.user')];
  return rows.map((row) => ({ row, top: topOf(view, row) }));
}

/** The scroll position that puts a row at the top of the view. */
export const topOf = (view: HTMLElement, row: HTMLElement): number => {
  const below = row.getBoundingClientRect().top - view.getBoundingClientRect().top;
  return Math.max(0, Math.round(below + view.scrollTop - insetPx));
};

/** The turn before or after a position, if there is one. */
export const turnBefore = (turns: Turn[], place: number) => turns.findLast(({ top }) => top < place - slackPx);
export const turnAfter = (turns: Turn[], place: number) => turns.find(({ top }) => top > place + slackPx);

/** Remembers the last jump's target while the view is still scrolling there. */
export class TurnSteps {
  private last = { top: 0, at: Number.NEGATIVE_INFINITY };

  place(view: HTMLElement): number {
    return performance.now() - this.last.at < stepMs ? this.last.top : view.scrollTop;
  }

  note(top: number): void {
    this.last = { top, at: performance.now() };
  }

  forget(): void {
    this.last.at = Number.NEGATIVE_INFINITY;
  }
}
