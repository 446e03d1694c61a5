import { byClass, inPage } from './byClass';
import { belowView, type Extent, extentOf, footSince, isAtFoot } from './extent';

/** What keeps its own scrolling apart from the page's. */
const apart = '.bar, .dock, .footer, .composer, .menu, .sheet, [role="dialog"]';

/** The thread that is the page itself, not one beside another page. */
export const openThread = '.page .thread:not(.docked)';

/** Whether the user drives the app by arrow keys, which scroll as a side effect. */
export const isDpad = () => document.documentElement.classList.contains('dpad');

/** The element of the page's content that an event has scrolled, if it is one. */
export function scrolledContent({ target }: Event): Element | undefined {
  // A page that is as long as its content scrolls the document itself.
  if (target instanceof Document) return byClass('page').length ? (target.scrollingElement ?? undefined) : undefined;
  return target instanceof Element && target.closest('.page') && !target.closest(apart) ? target : undefined;
}

/** Whether scrolls of an element fold the bars. */
export const isFolding = (element: Element) =>
  !element.closest('.media-tab-now') && !inPage('agents-strip').some(({ classList }) => classList.contains('open'));

const holdsComposer = (element: Element) =>
  byClass('composer').some((composer) => composer.closest('.footer') !== null && element.contains(composer));

const ifThere = (element: Element | undefined) => (element?.isConnected ? element : undefined);

/** Remembers how the page's scrolling elements stood when they last moved. */
export class Scrollers {
  private readonly extents = new WeakMap<Element, Extent>();
  private latest?: Element;
  private thread?: Element;
  private atFootSince?: number;

  /** The element that scrolled last, while it is in the page. */
  get last(): Element | undefined {
    return ifThere(this.latest);
  }

  get threadTop(): number {
    return ifThere(this.thread)?.scrollTop ?? 0;
  }

  /** Takes a scroll. Answers how the element stood before, if it was seen, and how it stands. */
  note(element: Element, now: number): { was?: Extent; is: Extent; below: number } {
    const was = this.extents.get(element);
    const is = extentOf(element);
    this.extents.set(element, is);
    this.latest = element;
    if (!holdsComposer(element)) return { was, is, below: Number.POSITIVE_INFINITY };
    const since = element === this.thread ? this.atFootSince : undefined;
    this.thread = element;
    this.atFootSince = footSince(since, was, is, now);
    return { was, is, below: belowView(is) };
  }

  /** Whether the thread stands at its foot, and has for some time. */
  isThreadAtFoot(now: number, forMs = 0): boolean {
    const thread = ifThere(this.thread);
    if (!thread || !isAtFoot(extentOf(thread))) return false;
    return !forMs || (this.atFootSince !== undefined && now - this.atFootSince >= forMs);
  }
}
