const insetPx = 8;
/** A step that follows another this soon goes on from where that one leads, not from where the view is by now. */
const stepMs = 700;

/** Where each of the user's own messages begins, in the scrolled content. */
export function userMessageTops(view: HTMLElement): number[] {
  const origin = view.getBoundingClientRect().top - view.scrollTop;
  const rows = [...view.querySelectorAll('.msg.user')];
  return rows.map((row) => Math.max(0, Math.round(row.getBoundingClientRect().top - origin - insetPx)));
}

/** The turn before or after a place; nothing when there is none. */
export const turnBefore = (tops: number[], place: number) => tops.findLast((top) => top < place - 2);
export const turnAfter = (tops: number[], place: number) => tops.find((top) => top > place + 2);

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
