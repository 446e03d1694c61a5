import * as v from 'valibot';
import { list } from '~/lib/data/fields';
import { hashOf } from '~/lib/text';

/** Where something was scrolled to. The rows in sight tell it when the content above them has changed. */
export const scrollPlace = v.object({
  top: v.number(),
  /** For some of those rows, a hash of their link or key, and its distance from the top of the window. */
  links: list(v.object({ hash: v.number(), at: v.number() })),
});
export type ScrollPlace = v.InferOutput<typeof scrollPlace>;

/** Where to look for a row, as shares of the window's height. */
const shares = [0.25, 0.5, 0.75];
// The address or label may hold a name, which must not outlive a sign-out.
const hashOfLink = (element: Element) =>
  hashOf(element.getAttribute('href') ?? (element.ariaLabel || element.textContent));

const linksInSight = (area: Element) =>
  shares.flatMap((share) => {
    const hit = document.elementFromPoint(innerWidth / 2, innerHeight * share);
    const row = hit?.closest('main :is(li, article)');
    const link = hit?.closest('main a[href]') ?? row?.querySelector('a[href]') ?? row?.querySelector('button');
    return link && area.contains(link) ? { hash: hashOfLink(link), at: link.getBoundingClientRect().top } : [];
  });

/** The scroll position that shows the links of a place where they were. One whose row has moved is outvoted by the others. */
function scrollTopFor(area: Element, { top, links }: ScrollPlace): number {
  const present = [...document.querySelectorAll('main :is(a[href], button)')];
  const tops = links.flatMap(({ hash, at }) => {
    const same = present.filter((link) => hashOfLink(link) === hash && link.checkVisibility());
    const found = same.map((link) => area.scrollTop + link.getBoundingClientRect().top - at);
    return found.sort((one, other) => Math.abs(one - top) - Math.abs(other - top))[0] ?? [];
  });
  return tops.sort((one, other) => one - other)[Math.floor(tops.length / 2)] ?? top;
}

/** Long enough for a slow server's answers. */
const longestMs = 20_000;
const userInput = ['pointerdown', 'touchmove', 'wheel', 'keydown'];
/** A double click on a back key is one press too many, not a first touch of the page that it led to. */
const secondPressMs = 400;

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
    return this.kept ?? { top: Math.round(this.area.scrollTop), links: linksInSight(this.area) };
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
    // At the top, the user also wants to see what has come since.
    if (place.top === 0) this.toTop();
    else {
      this.keep(() => this.scrollTo(scrollTopFor(this.area, place)));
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
