/** A row that is in sight: where it leads, or else its first words, and their distance from the top of the window. */
interface SeenRow {
  link?: string;
  words?: string;
  at: number;
}

/** Where to look for a row, as shares of the window's height. */
const shares = [0.25, 0.5, 0.75];
const shortestWords = 3;

/** The texts in an element, each with the element that holds it. */
function* textsIn(root: Element): Generator<[words: string, holder: Element]> {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const words = text.nodeValue?.trim() ?? '';
    if (words.length >= shortestWords && text.parentElement) yield [words, text.parentElement];
  }
}

/** Some of the rows in sight in a scrolling element. */
function rowsInSight(area: Element): SeenRow[] {
  return shares.flatMap((share): SeenRow | SeenRow[] => {
    const hit = document.elementFromPoint(innerWidth / 2, innerHeight * share);
    // What lies over the content doesn't scroll with it.
    if (!hit?.parentElement?.closest('main') || !area.contains(hit.parentElement)) return [];
    // The rows of a list may all begin with the same word.
    const link = hit.closest('a[href]');
    if (link) return { link: link.getAttribute('href') ?? '', at: link.getBoundingClientRect().top };
    const [text] = textsIn(hit.closest('li, section') ?? hit);
    return text ? [{ words: text[0], at: text[1].getBoundingClientRect().top }] : [];
  });
}

/**
 * The scroll position that shows rows where they were seen, which was at about `top`. Undefined if none of them is there.
 * One that has moved within its list is outvoted by the others.
 */
function scrollTopFor(area: Element, rows: SeenRow[], top: number): number | undefined {
  const main = document.querySelector('main');
  if (!main || rows.length === 0) return undefined;
  const found = rows.map((): number[] => []);
  const look = (holder: Element, isRow: (row: SeenRow) => boolean) => {
    for (const [index, row] of rows.entries()) {
      if (!isRow(row) || !holder.checkVisibility()) continue;
      found[index]?.push(area.scrollTop + holder.getBoundingClientRect().top - row.at);
    }
  };
  for (const link of main.querySelectorAll('a[href]')) look(link, (row) => row.link === link.getAttribute('href'));
  for (const [words, holder] of textsIn(main)) look(holder, (row) => row.words === words);
  const nearest = found.flatMap(
    (tops) => tops.sort((one, other) => Math.abs(one - top) - Math.abs(other - top))[0] ?? [],
  );
  return nearest.sort((one, other) => one - other)[Math.floor(nearest.length / 2)];
}

/** Long enough for a slow server's answers. */
const longestMs = 20_000;
const userInput = ['pointerdown', 'touchmove', 'wheel', 'keydown'];
/** A double click on a back key is one press too many, not a first touch of the page that it led to. */
const secondPressMs = 400;

/** Where something was scrolled to. The rows tell it when the content above them has changed. */
export interface ScrollPlace {
  top: number;
  rows: SeenRow[];
}

/** Scrolls an element to a place, and keeps it there while its content arrives, until the user touches the page or something else scrolls it. */
export class ScrollKeeper {
  private keeping?: AbortController;
  /** Where it returns to. Its content may still be arriving. */
  private kept?: ScrollPlace;

  constructor(private readonly area: HTMLElement) {}

  get isKeeping(): boolean {
    return this.keeping !== undefined;
  }

  get place(): ScrollPlace {
    return this.kept ?? { top: Math.round(this.area.scrollTop), rows: rowsInSight(this.area) };
  }

  readonly stop = () => {
    this.keeping?.abort();
    this.keeping = undefined;
    this.kept = undefined;
  };

  toTop(): void {
    this.stop();
    this.scrollTo(0);
  }

  returnTo(place: ScrollPlace): void {
    const { top, rows } = place;
    // At the top, the user also wants to see what has come since.
    if (top === 0) this.toTop();
    else {
      this.keep(() => this.scrollTo(scrollTopFor(this.area, rows, top) ?? top));
      this.kept = place;
    }
  }

  showElement(id: string): void {
    this.toTop();
    this.keep(() => document.getElementById(id)?.scrollIntoView({ behavior: 'instant' }));
  }

  private scrollTo(top: number): void {
    if (Math.abs(this.area.scrollTop - top) > 1) this.area.scrollTo({ top, behavior: 'instant' });
  }

  /** Scrolls, and does so again whenever the content has changed: its height, or just the order of its rows. */
  private keep(scroll: () => void): void {
    this.stop();
    const { area } = this;
    this.keeping = new AbortController();
    const { signal } = this.keeping;
    let height = -1;
    let top = -1;
    let changed = true;
    let frame = 0;
    const follow = () => {
      if (changed || area.scrollHeight !== height) {
        changed = false;
        scroll();
        ({ scrollTop: top, scrollHeight: height } = area);
      }
      frame = requestAnimationFrame(follow);
    };
    const content = new MutationObserver(() => {
      changed = true;
    });
    content.observe(area, { childList: true, subtree: true });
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
      content.disconnect();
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
