import { oncePerFrame, scrollMotion } from '~/lib/dom/layout';
import { systemClock } from '~/lib/time';
import { type Extent, extentOf, withinPage } from '~/shell/bars/extent';
import { isDpad } from '~/shell/dpad/dpadMode';
import { isSeekDragging } from '~/shell/gestures/seek/seekDragging';
import { pageSelector } from '~/shell/pageSelectors';
import { footerOf, fromBottom, onResize, topOf, visibleBand } from './distance';
import { onTextHeld } from './heldText';
import { type Jump, JumpedTo, type ReaderPlace } from './jumpToMessage';
import { type KeptPlace, type PlaceInSight, PressedElement, RowsInSight, topInSight, topOfPlace } from './keptPlaces';
import {
  type FollowedView,
  type FollowState,
  isInSight,
  isWellPlaced,
  ReadingFollower,
  sentenceScroll,
} from './ReadingFollower';
import { onUserScroll } from './userScroll';

const atFootPx = 4;
const smallestMovePx = 4;
/** Scroll events this long after a wheel, touch or key are attributed to the user. */
const userInputMs = 1_000;
/** The browser moves the view this soon after an input, if it does. */
const inputMs = 200;
/** Scroll events this long after one of our own smooth scrolls say nothing about what the user wants. */
const ownScrollMs = 700;
const jumpPx = 150;
/** Places further away than this many times the view's height are jumped to. */
const farViews = 10;
/** How long a message that was jumped to is waited for, and kept in the middle while the rows around it settle. */
const awaitRowMs = 8_000;
const centreMs = 1_500;
/** The longest wait for earlier messages, and how long their rows need for their final heights. */
const awaitRowsMs = 25_000;
const settleMs = 1_200;
/** What the user presses opens within this time. */
const openingMs = 600;
/** A reading begins this soon after the user has asked for it, if it does. */
const pressedMs = 5_000;
const opensInPlace = '.messages :is(summary, [aria-expanded]:not([aria-haspopup]))';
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
 * Owns a conversation's scroll position. The view keeps to one thing at a time: the end, while the user is there; the
 * sentence being read aloud; a message that was jumped to; the rows in sight, while others load; or the line in sight, where
 * the user chose to be. Whatever is asked for next ends the one before. No browser is asked to hold the text: Safari can't, and
 * Firefox only in part.
 */
export class FollowAlongScroller implements FollowedView {
  readonly follower: ReadingFollower;
  private atFoot = true;
  private userAt = Number.NEGATIVE_INFINITY;
  private ownAt = Number.NEGATIVE_INFINITY;
  /** Where the view was, and how large, when we last looked. */
  private last: Extent;
  private footerHeight: number;
  /** How much the footer grew from typing during a reading. The view stays that far above the bottom. */
  private allowance = 0;
  /** The row that our running scroll is heading for. */
  private target: HTMLElement | undefined;
  /** Our last scroll was a smooth one, and may still be running. */
  private isGliding = false;
  private kept: KeptPlace | undefined;
  /** The line at the top of the view. Its `y` is the one that it would have in the column if the view weren't scrolled. */
  private line: PlaceInSight | undefined;
  /** The user holds the text, so the view follows nothing. It goes on once they let go, or ask for another place. */
  private isHeld = false;
  /** The message in which the user has pressed something last, and when. */
  private pressedIn = { id: '', at: Number.NEGATIVE_INFINITY };
  /** The jump that the user has turned away from while its message was looked for. */
  private leftJump = 0;
  private keptTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly cleanups: (() => void)[];

  constructor(
    private readonly view: HTMLElement,
    private readonly deps: ScrollerDeps,
  ) {
    this.follower = new ReadingFollower(this, systemClock, deps.onFollowChange);
    this.last = extentOf(view);
    this.footerHeight = footerOf(view)?.offsetHeight ?? 0;
    const listeners = new AbortController();
    const { signal } = listeners;
    const uncoverFocus = oncePerFrame(() => this.uncoverFocus(), signal);
    const onAnyScroll = ({ target }: Event) => {
      const { line } = this;
      if (target === view) this.scrolled();
      // An output that scrolls inside a row takes the line with it.
      else if (line && (target as Element).contains(line.letter?.text ?? line.row)) this.noteLine();
    };
    view.addEventListener('scroll', onAnyScroll, { capture: true, passive: true, signal });
    view.addEventListener('scrollend', () => this.scrollEnded(), { signal });
    view.addEventListener('focusin', uncoverFocus, { signal });
    view.addEventListener('click', ({ target }) => this.pressed(target), { capture: true, signal });
    document.addEventListener('visibilitychange', () => document.hidden || this.follower.pageShown(), { signal });
    view.style.overflowAnchor = 'none';
    this.cleanups = [
      () => listeners.abort(),
      () => this.follower.end(),
      () => this.stopKeeping(),
      blockScrollTo(view),
      onResize(view, () => this.resized()),
      onUserScroll(view, (event) => this.userScrolls(event)),
      onTextHeld(view, (isHeld) => this.holds(isHeld)),
    ];
  }

  end(): void {
    for (const cleanup of this.cleanups) cleanup();
  }

  /** The user has chosen another place than the end or the spoken sentence. */
  get isElsewhere(): boolean {
    return !this.atFoot;
  }

  hasPressed(id: string): boolean {
    return this.pressedIn.id === id && performance.now() - this.pressedIn.at < pressedMs;
  }

  /** Where the user reads, unless that is the end. */
  get readerPlace(): ReaderPlace | undefined {
    if (this.kept instanceof JumpedTo && this.kept.isAwaited) return this.kept.from;
    // Rows may have come since the last frame.
    this.hold();
    if (this.atFoot) return undefined;
    const place = topInSight(this.view);
    const id = place?.row.getAttribute('data-mid');
    const { top } = this.view.getBoundingClientRect();
    return place && id ? { id, line: place.line, offset: place.y - top } : undefined;
  }

  /** Scrolls to the bottom and sticks there. */
  toFoot(): void {
    this.follower.detach();
    this.stopKeeping();
    this.target = undefined;
    this.allowance = 0;
    this.isHeld = false;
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

  /**
   * Brings a message into the middle of the view, as soon as its row is there. Who has gone on while it was looked for stays
   * where they are, and `onMissed` is called; without that, the message comes all the same. Returns a function that cancels it.
   */
  toMessage(jump: Jump, onMissed?: () => void): () => void {
    if (onMissed && jump.n === this.leftJump) {
      onMissed();
      return () => {};
    }
    // A conversation that has just been opened isn't at its end yet.
    this.hold();
    const from = jump.place ?? this.readerPlace;
    const place = new JumpedTo(this.view, jump, from, () => this.keepFor(centreMs));
    this.keep(place, jump.id ? awaitRowMs : awaitRowsMs);
    return () => {
      place.end();
      if (place.isLeft || this.kept !== place) this.leftJump = jump.n;
      if (this.kept === place) this.settle();
    };
  }

  /**
   * Keeps the rows in sight where they are while earlier ones load. Resolves to whether any came, and to undefined if the
   * user has gone somewhere else meanwhile.
   */
  async holdWhile(load: () => Promise<boolean>): Promise<boolean | undefined> {
    const place = new RowsInSight(this.view);
    this.keep(place, awaitRowsMs);
    const loaded = await load();
    if (this.kept !== place) return undefined;
    this.keepFor(loaded ? settleMs : 0);
    return place.isLeft ? undefined : loaded;
  }

  leaveFoot(): void {
    this.stopKeeping();
    this.target = undefined;
    this.setAtFoot(false);
    this.ownAt = performance.now();
  }

  showSentence(forced: boolean): boolean {
    const { view } = this;
    if (forced) this.isHeld = false;
    // The view may be about to move under the user's finger, which would look like the end of our own scroll.
    if (this.isHeld || (!forced && performance.now() - this.userAt < inputMs)) return false;
    const sentence = this.deps.spokenSentence()?.getBoundingClientRect();
    if (!sentence) return false;
    const top = withinPage(view, view.scrollTop + sentenceScroll(sentence, visibleBand(view), forced));
    if (Math.abs(top - view.scrollTop) < smallestMovePx) return false;
    if (view.scrollHeight - view.clientHeight - top > atFootPx) this.leaveFoot();
    this.ownAt = performance.now();
    this.scrollTo(top);
    return true;
  }

  readingEnded(wasFollowed: boolean): void {
    if (wasFollowed && !this.deps.hasNews()) {
      // Who holds the text lets the view go to the very end later.
      this.allowance = 0;
      if (this.isHeld) this.setAtFoot(true);
      else this.toFoot();
    } else if (!this.atFoot && !this.kept) this.setAtFoot(fromBottom(this.view) < atFootPx);
  }

  /** What opens at the end of the conversation grows downwards, although the view otherwise keeps to the end. */
  private pressed(target: EventTarget | null): void {
    if (!(target instanceof Element)) return;
    this.pressedIn = { id: target.closest('[data-mid]')?.getAttribute('data-mid') ?? '', at: performance.now() };
    const key = target.closest(opensInPlace);
    if (key) this.keep(new PressedElement(this.view, key), openingMs);
  }

  /** Ends what the view kept to before. */
  private release(): void {
    this.follower.detach();
    this.leaveFoot();
  }

  private keep(place: KeptPlace, ms: number): void {
    this.release();
    this.kept = place;
    this.keepFor(ms);
    this.moveTo(place.top());
  }

  private keepFor(ms: number): void {
    clearTimeout(this.keptTimer);
    this.keptTimer = setTimeout(() => this.settle(), ms);
  }

  private stopKeeping(): void {
    if (!this.kept) return;
    this.kept = undefined;
    clearTimeout(this.keptTimer);
  }

  /** What was kept stays where it is, and from now on the place is the user's own. */
  private settle(): void {
    this.stopKeeping();
    this.setAtFoot(fromBottom(this.view) < atFootPx);
    this.noteLine();
  }

  private scrollTo(top: number): void {
    const { view } = this;
    // A long smooth scroll would show nothing but a blur, and end before rows on its way have got their heights.
    const isFar = Math.abs(top - view.scrollTop) > farViews * view.clientHeight;
    const behavior = isFar ? 'instant' : scrollMotion();
    this.isGliding = behavior === 'smooth';
    view.scroll({ top, behavior });
  }

  /** Moves the view at once. The scroll event that follows tells only what the user has done. */
  private moveTo(top: number): void {
    const from = extentOf(this.view).top;
    if (Math.abs(withinPage(this.view, top) - from) < 1) return;
    this.view.scroll({ top, behavior: 'instant' });
    this.last.top += extentOf(this.view).top - from;
  }

  private setAtFoot(atFoot: boolean): void {
    if (atFoot === this.atFoot) return;
    this.atFoot = atFoot;
    this.deps.onFootChange(atFoot);
  }

  private userScrolls({ target, type }: Event): void {
    const isOnSeekControl = target instanceof Element && target.closest(pageSelector.seekControls);
    if (type === 'touchmove' && (isSeekDragging() || isOnSeekControl)) return;
    this.userAt = performance.now();
    // A finger stops a running smooth scroll, but after a wheel the browser may still carry it out.
    if (type === 'wheel' && this.userAt - this.ownAt < ownScrollMs) {
      this.view.scroll({ top: this.view.scrollTop, behavior: 'instant' });
    }
    this.ownAt = Number.NEGATIVE_INFINITY;
  }

  /** Who has most likely moved the view. */
  private get movedBy(): 'us' | 'user' | 'layout' {
    const now = performance.now();
    if (now - this.ownAt < ownScrollMs) return 'us';
    return now - this.userAt < userInputMs ? 'user' : 'layout';
  }

  private scrolled(): void {
    this.forgetCut();
    if (this.keepsTo === 'line') this.holdLine();
    this.follow();
    this.noteLine();
  }

  /** Finds out what the user wants from where the view has gone. */
  private follow(): void {
    const { view, movedBy, last } = this;
    this.last = extentOf(view);
    const by = this.last.top - last.top;
    const distance = fromBottom(view);
    if (distance < atFootPx) this.allowance = 0;
    // The first frames of a smooth scroll away from the bottom are still close to it.
    if (movedBy === 'us' && !this.atFoot && distance >= 1) return;
    if (movedBy === 'user') {
      // A flick rolls on for longer than an input counts.
      this.userAt = performance.now();
      if (by) this.userMoved(by);
    }
    // The browser has gone somewhere else, as its own search does. Far away, the rows get other heights as they are drawn.
    const isJump = Math.abs(by) >= jumpPx && (this.last.height === last.height || distance > view.clientHeight);
    if (movedBy === 'layout' && isJump) this.setAtFoot(false);
    if (!this.kept && distance - this.allowance < atFootPx) this.setAtFoot(true);
  }

  private userMoved(by: number): void {
    const sentence = this.deps.spokenSentence()?.getBoundingClientRect();
    // It may have left the view by itself as the voice went on, so the place before the move counts.
    const before = sentence && { top: sentence.top + by, bottom: sentence.bottom + by };
    if (before && !isInSight(before, visibleBand(this.view))) this.follower.sentenceLost();
    if (this.kept?.moved(by)) return;
    this.stopKeeping();
    this.target = undefined;
    this.follower.detach();
    const atFoot = fromBottom(this.view) - this.allowance < atFootPx;
    if (atFoot) this.isHeld = false;
    this.setAtFoot(atFoot);
  }

  private holds(isHeld: boolean): void {
    const isLetGo = this.isHeld && !isHeld;
    this.isHeld = isHeld;
    if (isLetGo) this.resized();
  }

  private resized(): void {
    this.updateAllowance();
    if (!this.isEmpty) this.follower.start();
    this.hold();
    this.last = { ...extentOf(this.view), top: this.last.top };
    this.noteLine();
  }

  private get isEmpty(): boolean {
    return this.deps.isEmpty?.() ?? false;
  }

  /** What decides where the view is: a place that is kept for a while, the end, or the line in sight. */
  private get keepsTo(): KeptPlace | 'end' | 'line' {
    const isFree = this.isHeld || this.follower.isFollowing || this.isEmpty;
    return this.kept ?? (this.atFoot && !isFree ? 'end' : 'line');
  }

  /** Shows what the view keeps to where it was before the layout changed. */
  private hold(): void {
    this.forgetCut();
    const { keepsTo } = this;
    if (keepsTo === 'end') this.holdEnd();
    else if (keepsTo === 'line') this.holdLine();
    else this.moveTo(keepsTo.top());
  }

  private holdEnd(): void {
    const { view, allowance } = this;
    if (Math.abs(fromBottom(view) - allowance) < 2) return;
    const end = view.scrollHeight - view.clientHeight - allowance;
    if (performance.now() - this.ownAt < ownScrollMs) this.scrollTo(end);
    else this.moveTo(end);
  }

  private holdLine(): void {
    const { line, view } = this;
    // Home and the browser's own search lead far away.
    const isNear = Math.abs(view.scrollTop - this.last.top) <= view.clientHeight;
    // A smooth scroll of our own would end.
    const isGliding = this.isGliding && this.movedBy === 'us';
    if (!line?.row.isConnected || !isNear || isGliding) return;
    const by = topOfPlace(line) - this.columnTop + view.scrollTop - line.y;
    this.moveTo(view.scrollTop + by);
  }

  /**
   * Where a conversation has become too short for its scroll position, the browser has cut that. This takes the position before
   * as the one that the user has chosen.
   */
  private forgetCut(): void {
    const { view, last, line } = this;
    const end = view.scrollHeight - view.clientHeight;
    const cut = Math.max(0, last.top - Math.max(end, view.scrollTop));
    last.top -= cut;
    if (line) line.y -= cut;
  }

  private noteLine(): void {
    const place = this.keepsTo === 'line' ? topInSight(this.view, this.line?.letter) : undefined;
    this.line = place && { ...place, y: place.y - this.columnTop + this.view.scrollTop };
  }

  /** Where the page begins, or the dock, which a keyboard moves as a whole. */
  private get columnTop(): number {
    return this.view.closest(pageSelector.column)?.getBoundingClientRect().top ?? 0;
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

  private scrollEnded(): void {
    const { target, view } = this;
    this.target = undefined;
    this.isGliding = false;
    // Distant rows get their real height only when they come near, so the target row may have moved.
    if (target?.isConnected) this.moveTo(topOf(view, target));
    const sentence = this.deps.spokenSentence()?.getBoundingClientRect();
    const isReached = sentence && performance.now() - this.userAt < userInputMs;
    if (isReached && isWellPlaced(sentence, visibleBand(view))) this.follower.sentenceReached();
  }

  /** Scrolls an element to which Tab has led out from under the footer and the corner keys. */
  private uncoverFocus(): void {
    const { view } = this;
    const focused = isDpad() ? null : view.querySelector(`.messages :focus-visible:not(${pageSelector.message})`);
    if (!focused) return;
    const { top, bottom } = focused.getBoundingClientRect();
    const band = visibleBand(view);
    const above = band.top + cornerPx - top;
    // It is visible from the bottom, where the view is or is heading.
    if (this.atFoot && above + fromBottom(view) <= 0) return;
    const below = bottom + gripPx - band.bottom;
    const { scrollTop } = view;
    // An element taller than the view shows its start.
    this.moveTo(scrollTop + (below > 0 ? Math.min(below, top - band.top) : -Math.max(0, above)));
    this.userMoved(view.scrollTop - scrollTop);
  }
}
