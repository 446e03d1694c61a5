import { byClass, inPage, pageClass, pageSelector } from '~/shell/pageSelectors';
import { atBottomSince, belowView, type Extent, extentOf, isAtBottom } from './extent';

/** The page content element that a scroll event belongs to, if any. */
export function scrolledContent({ target }: Event): Element | undefined {
  // A page that is as long as its content scrolls the document itself.
  if (target instanceof Document) return byClass('page').length ? (target.scrollingElement ?? undefined) : undefined;
  return target instanceof Element && target.closest('.page') && !target.closest(pageSelector.ownScrolling)
    ? target
    : undefined;
}

/** Whether scrolls of an element fold the bars. */
export const isFolding = (element: Element) =>
  !element.closest(pageSelector.nowPlayingTab) &&
  !inPage(pageClass.agentsStrip).some(({ classList }) => classList.contains('open'));

const holdsComposer = (element: Element) =>
  byClass(pageClass.composer).some(
    (composer) => composer.closest(pageSelector.footer) !== null && element.contains(composer),
  );

const ifConnected = (element: Element | undefined) => (element?.isConnected ? element : undefined);

/** Remembers each scroller's metrics from its last scroll event. */
export class Scrollers {
  private readonly extents = new WeakMap<Element, Extent>();
  private latest?: Element;
  private thread?: Element;
  private bottomSince?: number;

  /** The element that scrolled last, while it is in the page. */
  get last(): Element | undefined {
    return ifConnected(this.latest);
  }

  get threadTop(): number {
    const thread = ifConnected(this.thread);
    return thread ? extentOf(thread).top : 0;
  }

  /** Records a scroll. Returns the element's previous metrics, if any, and its current ones. */
  note(element: Element, now: number): { was?: Extent; is: Extent; below: number } {
    const was = this.extents.get(element);
    const is = extentOf(element);
    this.extents.set(element, is);
    this.latest = element;
    if (!holdsComposer(element)) return { was, is, below: Number.POSITIVE_INFINITY };
    const since = element === this.thread ? this.bottomSince : undefined;
    this.thread = element;
    this.bottomSince = atBottomSince(since, was, is, now);
    return { was, is, below: belowView(is) };
  }

  /** Whether the thread is scrolled to the bottom, and has been for `forMs`. */
  isThreadAtBottom(now: number, forMs = 0): boolean {
    const thread = ifConnected(this.thread);
    if (!thread || !isAtBottom(extentOf(thread))) return false;
    return !forMs || (this.bottomSince !== undefined && now - this.bottomSince >= forMs);
  }
}
