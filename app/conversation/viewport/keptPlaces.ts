/** What a view keeps in place for a while, whatever changes around it. */
export interface KeptPlace {
  /** The scroll position that shows it where it belongs. */
  top(): number;
  /** The user has moved the view by some px. Returns false if their own place counts from now on. */
  moved(by: number): boolean;
}

/** Where an element of a conversation is. The browser gives rows that it skips no places, so it lays them out first. */
export function boxOf(element: Element): DOMRect {
  if (!element.checkVisibility({ contentVisibilityAuto: true })) {
    element.closest<HTMLElement>('.msg-group')?.style.setProperty('content-visibility', 'visible');
  }
  return element.getBoundingClientRect();
}

/** How far below the top of the view an element begins. */
export const offsetIn = (view: HTMLElement, element: Element) => boxOf(element).top - view.getBoundingClientRect().top;

export function firstRowInSight(view: HTMLElement): Element | undefined {
  const { top } = view.getBoundingClientRect();
  const group = [...view.querySelectorAll('.msg-group')].find((one) => one.getBoundingClientRect().bottom > top);
  return group && [...group.children].find((row) => boxOf(row).bottom > top);
}

/** What the user has pressed, while it opens or closes. */
export class PressedElement implements KeptPlace {
  private readonly offset: number;

  constructor(
    private readonly view: HTMLElement,
    private readonly element: Element,
  ) {
    this.offset = offsetIn(view, element);
  }

  top(): number {
    const { view, element, offset } = this;
    return element.isConnected ? view.scrollTop + offsetIn(view, element) - offset : view.scrollTop;
  }

  moved = () => false;
}

/** The rows in sight, while others are added above them. Before the first rows come, it is the conversation's end. */
export class RowsInSight implements KeptPlace {
  /** The user has moved on meanwhile. */
  isLeft = false;
  private row: Element | undefined;
  private offset = 0;

  constructor(private readonly view: HTMLElement) {
    this.take();
  }

  top(): number {
    const { view, row, offset } = this;
    return row?.isConnected ? view.scrollTop + offsetIn(view, row) - offset : view.scrollHeight;
  }

  moved(by: number): boolean {
    this.isLeft = true;
    this.offset -= by;
    // The user sees other rows now. Only if some were added in the same moment, the old one tells where they belong.
    if (!this.row || Math.abs(this.top() - this.view.scrollTop) < 1) this.take();
    return true;
  }

  private take(): void {
    this.row = firstRowInSight(this.view);
    this.offset = this.row ? offsetIn(this.view, this.row) : 0;
  }
}
