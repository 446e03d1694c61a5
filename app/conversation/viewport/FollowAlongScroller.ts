import { oncePerFrame, scrollMotion } from '~/lib/dom/layout';
import { fromBottom, onResize, onUserScroll } from './distance';
import { topOf } from './turns';

const atFootPx = 4;
/** How long a wheel or a finger counts as the reason why the view moves. */
const userInputMs = 1_000;
/** A smooth scroll of our own is under way this long, and says nothing about what the user wants. */
const ownScrollMs = 700;
const jumpPx = 150;
/** The round keys in the corner lie this far over the top of the conversation, the composer's grip over its end. */
const cornerPx = 104;
const gripPx = 28;

/**
 * Owns the scroll position of a conversation: while the reader is at the foot, the newest words stay in sight; once they
 * have scrolled away, nothing moves under their eyes.
 */
export class FollowAlongScroller {
  private atFoot = true;
  private userAt = Number.NEGATIVE_INFINITY;
  private ownAt = Number.NEGATIVE_INFINITY;
  private lastTop: number;
  private lastSizes: string;
  /** The row that a scroll of our own leads to. */
  private target: HTMLElement | undefined;
  private readonly unfollow: (() => void)[];

  constructor(
    private readonly view: HTMLElement,
    private readonly onFootChange: (atFoot: boolean) => void,
  ) {
    this.lastTop = view.scrollTop;
    this.lastSizes = this.sizes();
    const over = new AbortController();
    view.addEventListener('scroll', () => this.classify(), { passive: true, signal: over.signal });
    view.addEventListener('scrollend', () => this.arrive(), { signal: over.signal });
    const uncover = oncePerFrame(() => this.uncoverFocus(), over.signal);
    view.addEventListener('focusin', uncover, { signal: over.signal });
    this.unfollow = [
      () => over.abort(),
      onResize(view, () => this.resized()),
      onUserScroll(view, () => {
        this.userAt = performance.now();
        this.ownAt = Number.NEGATIVE_INFINITY;
        this.target = undefined;
      }),
    ];
  }

  end(): void {
    for (const stop of this.unfollow) stop();
  }

  private sizes = () => `${this.view.clientHeight}|${this.view.scrollHeight}`;

  private setAtFoot(atFoot: boolean): void {
    if (atFoot === this.atFoot) return;
    this.atFoot = atFoot;
    this.onFootChange(atFoot);
  }

  /** Reads from where the view stands whether the reader wants to stay at the foot. */
  private classify(): void {
    const now = performance.now();
    const top = this.view.scrollTop;
    const moved = Math.abs(top - this.lastTop);
    const sizes = this.sizes();
    const sameSizes = sizes === this.lastSizes;
    this.lastTop = top;
    this.lastSizes = sizes;
    if (fromBottom(this.view) < atFootPx) return void this.setAtFoot(true);
    if (now - this.ownAt < ownScrollMs) return;
    const byUser = now - this.userAt < userInputMs;
    if (byUser) this.userAt = now;
    if (byUser || (sameSizes && moved >= jumpPx)) this.setAtFoot(false);
  }

  private resized(): void {
    this.lastSizes = this.sizes();
    if (!this.atFoot || fromBottom(this.view) < 2) return;
    const smooth = performance.now() - this.ownAt < ownScrollMs;
    this.view.scrollTo({ top: this.view.scrollHeight, behavior: smooth ? scrollMotion() : 'instant' });
  }

  /** Far rows take their true height only once they come near, so the row may stand elsewhere by now. */
  private arrive(): void {
    const { target, view } = this;
    this.target = undefined;
    if (target?.isConnected) view.scrollTo({ top: topOf(view, target), behavior: 'instant' });
  }

  /** Brings what was reached by keys out from under the footer and the corner keys, and stays with it. */
  private uncoverFocus(): void {
    const { view } = this;
    const focused = view.querySelector('.messages :focus-visible');
    if (!focused) return;
    const { top, bottom } = focused.getBoundingClientRect();
    const box = view.getBoundingClientRect();
    const above = box.top + cornerPx - top;
    // It is in sight at the foot, where the view stands or is on its way.
    if (this.atFoot && above + fromBottom(view) <= 0) return;
    const below = bottom + gripPx - (view.querySelector('.footer')?.getBoundingClientRect().top ?? box.bottom);
    // What is taller than the view shows its beginning.
    if (below > 0) view.scrollBy(0, Math.min(below, top - box.top));
    else if (above > 0) view.scrollBy(0, -above);
    if (fromBottom(view) >= atFootPx) this.leaveFoot();
  }

  /** Goes to the newest words and stays with them. */
  toFoot(): void {
    this.target = undefined;
    this.setAtFoot(true);
    this.ownAt = performance.now();
    this.view.scrollTo({ top: this.view.scrollHeight, behavior: scrollMotion() });
  }

  /** Somebody else leads the view elsewhere. */
  leaveFoot(): void {
    this.target = undefined;
    this.setAtFoot(false);
    this.ownAt = performance.now();
  }

  /** Goes to a place and stays there. */
  toPlace(top: number): void {
    this.leaveFoot();
    this.view.scrollTo({ top: Math.max(0, top), behavior: scrollMotion() });
  }

  /** Goes to a row, and puts it at the top. */
  toRow(row: HTMLElement): void {
    this.toPlace(topOf(this.view, row));
    this.target = row;
  }
}
