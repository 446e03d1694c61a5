import { rowsInSight, type SeenRow, scrollTopFor } from './rowsInSight';

/** Long enough for a slow server's answers. */
const longestMs = 20_000;
const userInput = ['pointerdown', 'touchmove', 'wheel', 'keydown'];
/** A double click on a back key is one press too many, not a first touch of the page that it led to. */
const secondPressMs = 400;

/** Where something was scrolled to. The rows tell it when the content above them has changed. */
export interface Place {
  top: number;
  rows: SeenRow[];
}

/** Scrolls an element to a place, and keeps it there while its content arrives, until the user touches the page or something else scrolls it. */
export class ScrollKeeper {
  private keeping?: AbortController;

  constructor(private readonly area: HTMLElement) {}

  get isKeeping(): boolean {
    return this.keeping !== undefined;
  }

  get place(): Place {
    return { top: Math.round(this.area.scrollTop), rows: rowsInSight(this.area) };
  }

  readonly stop = () => {
    this.keeping?.abort();
    this.keeping = undefined;
  };

  toTop(): void {
    this.stop();
    this.scrollTo(0);
  }

  returnTo({ top, rows }: Place): void {
    // At the top, the user also wants to see what has come since.
    if (top === 0) this.toTop();
    else this.keep(() => this.scrollTo(scrollTopFor(this.area, rows, top) ?? top));
  }

  showElement(id: string): void {
    this.toTop();
    this.keep(() => document.getElementById(id)?.scrollIntoView({ behavior: 'instant' }));
  }

  private scrollTo(top: number): void {
    if (Math.abs(this.area.scrollTop - top) > 1) this.area.scrollTo({ top, behavior: 'instant' });
  }

  /** Scrolls, and does so again whenever the content has changed its height. */
  private keep(scroll: () => void): void {
    this.stop();
    const { area } = this;
    this.keeping = new AbortController();
    const { signal } = this.keeping;
    let height = -1;
    let top = -1;
    let moved = false;
    let frame = 0;
    const follow = () => {
      if (moved || area.scrollHeight !== height) {
        scroll();
        // A long list then renders other rows.
        moved = area.scrollTop !== top;
        ({ scrollTop: top, scrollHeight: height } = area);
      }
      frame = requestAnimationFrame(follow);
    };
    // A screen reader or the browser's own search scrolls without any input.
    const onScroll = () => {
      if (area.scrollTop !== top && area.scrollHeight === height) this.stop();
    };
    window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true });
    const timer = setTimeout(this.stop, longestMs);
    // The browser's own corrections would come on top.
    area.style.setProperty('overflow-anchor', 'none');
    signal.addEventListener('abort', () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      area.style.removeProperty('overflow-anchor');
    });
    const begun = performance.now();
    const onInput = ({ type, timeStamp }: Event) => {
      if (type !== 'pointerdown' || timeStamp - begun > secondPressMs) this.stop();
    };
    for (const type of userInput) window.addEventListener(type, onInput, { signal, capture: true, passive: true });
    // Not at once, since React may be in the middle of changing the page.
    queueMicrotask(() => signal.aborted || follow());
  }
}
