const insetPx = 8;
/** Places this close are the same: a view does not come to stand on the very pixel. */
export const slackPx = 2;
/** A step that follows another this soon goes on from where that one leads, not from where the view is by now. */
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

/** Where to scroll for a row to stand at the top of the view. */
export const topOf = (view: HTMLElement, row: HTMLElement): number => {
  const below = row.getBoundingClientRect().top - view.getBoundingClientRect().top;
  return Math.max(0, Math.round(below + view.scrollTop - insetPx));
};

/** The turn before or after a place; nothing when there is none. */
export const turnBefore = (turns: Turn[], place: number) => turns.findLast(({ top }) => top < place - slackPx);
export const turnAfter = (turns: Turn[], place: number) => turns.find(({ top }) => top > place + slackPx);

/** Remembers where the last step led while the view is still on its way there. */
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
