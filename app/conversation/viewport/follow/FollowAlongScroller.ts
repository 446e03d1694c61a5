import { footerOf, fromBottom, onResize, onUserScroll, visibleBand } from '~/conversation/viewport/distance';
import { topOf } from '~/conversation/viewport/turns';
import { oncePerFrame, scrollMotion } from '~/lib/dom/layout';
import { systemClock } from '~/lib/time';
import { isSeekDragging } from '~/shell/gestures/seek/followSeek';
import { pageSelector } from '~/shell/pageSelectors';
import { type FollowedView, type FollowState, ReadingFollower } from './ReadingFollower';
import { sentenceScroll } from './sentenceScroll';

const atFootPx = 4;
const smallestMovePx = 4;
/** Scroll events this long after a wheel, touch or key are attributed to the user. */
const userInputMs = 1_000;
/** Scroll events this long after one of our own smooth scrolls say nothing about what the user wants. */
const ownScrollMs = 700;
const jumpPx = 150;
/** How far the corner keys cover the top of the conversation, and the composer's grip its end. */
const cornerPx = 104;
const gripPx = 28;

export interface ScrollerDeps {
  /** The element of the sentence being read aloud. */
  spokenSentence(): Element | null | undefined;
  /** New messages wait below the user's position. */
  hasNews(): boolean;
  /** There are no messages. What shows in their place, such as search results, is read from its top. */
  isEmpty?(): boolean;
  onFootChange(atFoot: boolean): void;
  onFollowChange(state: FollowState): void;
}

/** Makes other code's `scrollTo` on the view do nothing, and counts those calls for debugging. */
function blockScrollTo(view: HTMLElement): () => void {
  const page: typeof globalThis & { __followBlocked?: number } = globalThis;
  view.scrollTo = () => {
    page.__followBlocked = (page.__followBlocked ?? 0) + 1;
  };
  return () => Reflect.deleteProperty(view, 'scrollTo');
}

/**
 * Owns a conversation's scroll position. It keeps the sentence being read aloud in view, sticks to the bottom while the
 * user is there, and does nothing once they have scrolled away.
 */
export class FollowAlongScroller implements FollowedView {
  readonly follower: ReadingFollower;
  private atFoot = true;
  private userAt = Number.NEGATIVE_INFINITY;
  private ownAt = Number.NEGATIVE_INFINITY;
  private lastTop: number;
  private lastSizes: string;
  private footerHeight: number;
  /** How much the footer grew from typing during a reading. The view stays that far above the bottom. */
  private allowance = 0;
  /** The row that our running scroll is heading for. */
  private target: HTMLElement | undefined;
  private readonly cleanups: (() => void)[];

  constructor(
    private readonly view: HTMLElement,
    private readonly deps: ScrollerDeps,
  ) {
    this.follower = new ReadingFollower(this, systemClock, deps.onFollowChange);
    this.lastTop = view.scrollTop;
    this.lastSizes = this.sizes();
    this.footerHeight = footerOf(view)?.offsetHeight ?? 0;
    const listeners = new AbortController();
    const { signal } = listeners;
    const uncoverFocus = oncePerFrame(() => this.uncoverFocus(), signal);
    view.addEventListener('scroll', () => this.classify(), { passive: true, signal });
    view.addEventListener('scrollend', () => this.correctLanding(), { signal });
    view.addEventListener('focusin', uncoverFocus, { signal });
    document.addEventListener('visibilitychange', () => document.hidden || this.follower.pageShown(), { signal });
    this.cleanups = [
      () => listeners.abort(),
      () => this.follower.end(),
      blockScrollTo(view),
      onResize(view, () => this.resized()),
      onUserScroll(view, (event) => this.userScrolled(event)),
    ];
  }

  end(): void {
    for (const cleanup of this.cleanups) cleanup();
  }

  /** Scrolls to the bottom and sticks there. */
  toFoot(): void {
    this.follower.detach();
    this.target = undefined;
    this.allowance = 0;
    this.setAtFoot(true);
    this.ownAt = performance.now();
    this.scrollTo(this.view.scrollHeight);
  }

  /** Scrolls to a position and stays there. */
  toPlace(top: number): void {
    this.release();
    this.scrollTo(Math.max(0, top));
  }

  /** Scrolls a row to the top of the view. */
  toRow(row: HTMLElement): void {
    this.toPlace(topOf(this.view, row));
    this.target = row;
  }

  /** Stops following and sticking to the bottom, because other code is about to move the view. */
  release(): void {
    this.follower.detach();
    this.leaveFoot();
  }

  leaveFoot(): void {
    this.target = undefined;
    this.setAtFoot(false);
    this.ownAt = performance.now();
  }

  showSentence(forced: boolean): boolean {
    const { view } = this;
    const sentence = this.deps.spokenSentence()?.getBoundingClientRect();
    if (!sentence) return false;
    const bottom = view.scrollHeight - view.clientHeight;
    const top = Math.max(0, Math.min(bottom, view.scrollTop + sentenceScroll(sentence, visibleBand(view), forced)));
    if (Math.abs(top - view.scrollTop) < smallestMovePx) return false;
    if (bottom - top > atFootPx) this.leaveFoot();
    this.scrollTo(top);
    return true;
  }

  readingEnded(wasFollowed: boolean): void {
    if (wasFollowed && !this.deps.hasNews()) this.toFoot();
    else if (!this.atFoot) this.setAtFoot(fromBottom(this.view) < atFootPx);
  }

  private scrollTo(top: number, behavior = scrollMotion()): void {
    this.view.scroll({ top, behavior });
  }

  private sizes = () => `${this.view.clientHeight}|${this.view.scrollHeight}`;

  private setAtFoot(atFoot: boolean): void {
    if (atFoot === this.atFoot) return;
    this.atFoot = atFoot;
    this.deps.onFootChange(atFoot);
  }

  private userScrolled({ target, type }: Event): void {
    this.userAt = performance.now();
    // A finger stops a running smooth scroll, but after a wheel the browser may still carry it out.
    if (type === 'wheel' && this.userAt - this.ownAt < ownScrollMs) this.scrollTo(this.view.scrollTop, 'instant');
    this.ownAt = Number.NEGATIVE_INFINITY;
    this.target = undefined;
    const isSeeking = isSeekDragging() || (target instanceof Element && target.closest(pageSelector.seekControls));
    if (!this.follower.hasReading || isSeeking) return;
    this.follower.detach();
    this.setAtFoot(fromBottom(this.view) < atFootPx);
  }

  /** Works out from the scroll position whether the user wants to stay at the bottom. */
  private classify(): void {
    const now = performance.now();
    const top = this.view.scrollTop;
    const moved = Math.abs(top - this.lastTop);
    const sizes = this.sizes();
    const sameSizes = sizes === this.lastSizes;
    const distance = fromBottom(this.view);
    this.lastTop = top;
    this.lastSizes = sizes;
    if (distance < atFootPx) this.allowance = 0;
    const isOwnScroll = now - this.ownAt < ownScrollMs;
    // The first frames of a smooth scroll away from the bottom are still close to it.
    const isLeaving = isOwnScroll && !this.atFoot && distance >= 1;
    if (distance - this.allowance < atFootPx && !isLeaving) return void this.setAtFoot(true);
    if (isOwnScroll) return;
    const byUser = now - this.userAt < userInputMs;
    if (byUser) this.userAt = now;
    if (byUser || (sameSizes && moved >= jumpPx)) this.setAtFoot(false);
  }

  private resized(): void {
    const { view } = this;
    this.lastSizes = this.sizes();
    this.updateAllowance();
    if (this.deps.isEmpty?.()) return;
    if (!this.atFoot || this.follower.isFollowing || Math.abs(fromBottom(view) - this.allowance) < 2) return;
    const smooth = performance.now() - this.ownAt < ownScrollMs;
    this.scrollTo(view.scrollHeight - view.clientHeight - this.allowance, smooth ? scrollMotion() : 'instant');
  }

  private updateAllowance(): void {
    const footer = footerOf(this.view);
    if (!footer) return;
    const growth = footer.offsetHeight - this.footerHeight;
    this.footerHeight += growth;
    const isWriting = () =>
      document.documentElement.classList.contains('box-focus') || footer.querySelector(pageSelector.writing) !== null;
    if (growth < 0 || (growth > 0 && this.follower.hasReading && isWriting())) {
      this.allowance = Math.max(0, this.allowance + growth);
    }
  }

  /** Distant rows get their real height only when they come near, so the target row may have moved. */
  private correctLanding(): void {
    const { target, view } = this;
    this.target = undefined;
    if (target?.isConnected) this.scrollTo(topOf(view, target), 'instant');
  }

  /** Scrolls an element that got the keyboard focus out from under the footer and the corner keys. */
  private uncoverFocus(): void {
    const { view } = this;
    const focused = view.querySelector('.messages :focus-visible');
    if (!focused) return;
    const { top, bottom } = focused.getBoundingClientRect();
    const band = visibleBand(view);
    const above = band.top + cornerPx - top;
    // It is visible from the bottom, where the view is or is heading.
    if (this.atFoot && above + fromBottom(view) <= 0) return;
    const below = bottom + gripPx - band.bottom;
    // An element taller than the view shows its start.
    if (below > 0) view.scrollBy(0, Math.min(below, top - band.top));
    else if (above > 0) view.scrollBy(0, -above);
    if (fromBottom(view) >= atFootPx) this.release();
  }
}
