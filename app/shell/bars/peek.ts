import { onPageVisibility } from '~/lib/dom/visibility';
import { isDpad } from '~/shell/dpad/dpadMode';
import { isKeyboardUp, isTextFieldFocused } from '~/shell/gestures/keyboard';
import { pageSelector } from '~/shell/pageSelectors';
import { changeBars, fullScreenOnScroll, readBars, subscribeBars } from './bars';
import { belowView, extentOf } from './extent';
import { isUserScroll } from './moments';
import './peek.css';

/** The messages' visible area now, and its height when the peek began, in px. */
interface PeekView {
  top: number;
  foot: number;
  keptHeight: number;
  atBottom: boolean;
}

/** The part of the messages that the keyboard had covered. At the end of the list it is the upper one. */
export function bandOf({ top, foot, keptHeight, atBottom }: PeekView): { top: number; height: number } {
  const start = atBottom ? top : top + keptHeight;
  const end = atBottom ? foot - keptHeight : foot;
  return { top: Math.round(start), height: Math.max(0, Math.round(end - start)) };
}

const startDistancePx = 48;

/** Where the messages stood when the user began to scroll them while writing. */
export interface PeekStart {
  viewport: object;
  top: number;
}

/** Handles a scroll of the messages. Returns the start position to keep, or 'peek' once it has gone far enough. */
export function scrollTowardsPeek(start: PeekStart | undefined, now: PeekStart): PeekStart | 'peek' {
  if (start?.viewport !== now.viewport) return now;
  return Math.abs(now.top - start.top) > startDistancePx ? 'peek' : start;
}

const endAfterMs = 1_200;
const momentumPauseMs = 150;

interface ScrollPeek {
  box: HTMLTextAreaElement;
  selection: [number, number];
  viewport: Element;
  /** When the user's scrolling last moved the messages. */
  lastScroll: number;
  /** Updates the shading of the area that the keyboard had covered. */
  shade: () => void;
  /** Restarts the timer that ends the peek. */
  wait: () => void;
  stop: () => void;
}

let peek: ScrollPeek | undefined;
let fingerDown = false;

export const isPeeking = () => peek !== undefined;

/** Ends the peek without refocusing the text box. */
export function endPeek(): void {
  peek?.stop();
  peek = undefined;
}

const footerOf = (viewport: Element) => viewport.querySelector(`:scope > ${pageSelector.footer}`);

function visiblePart(viewport: Element): { top: number; foot: number } {
  const { top, bottom } = viewport.getBoundingClientRect();
  const footer = footerOf(viewport)?.getBoundingClientRect();
  return { top, foot: footer?.height ? Math.min(footer.top, bottom) : bottom };
}

function unfold(): void {
  const { hiddenByScroll, pinned } = readBars();
  if (hiddenByScroll && !pinned) changeBars({ hiddenByScroll: false });
}

/** Refocuses the text box and restores its selection. */
function returnToBox({ box, selection }: ScrollPeek): void {
  endPeek();
  if (!box.isConnected) return;
  unfold();
  box.focus({ preventScroll: true });
  box.setSelectionRange(...selection);
}

function shadeBand(viewport: Element, keptHeight: number): void {
  const { classList, style } = document.documentElement;
  const atBottom = belowView(extentOf(viewport)) < 2;
  const band = bandOf({ ...visiblePart(viewport), keptHeight, atBottom });
  classList.toggle('peek-at-foot', atBottom);
  style.setProperty('--peek-top', `${band.top}px`);
  style.setProperty('--peek-h', `${band.height}px`);
}

function unmarkRoot(): void {
  const { classList, style } = document.documentElement;
  classList.remove('scroll-peek', 'peek-at-foot');
  style.removeProperty('--peek-top');
  style.removeProperty('--peek-h');
}

/** The focused composer box, if a peek may start. */
function boxToLeave(): HTMLTextAreaElement | undefined {
  const box = document.activeElement;
  if (readBars().questionUp || !fullScreenOnScroll() || !isKeyboardUp()) return undefined;
  const writes =
    box instanceof HTMLTextAreaElement && box.matches(pageSelector.composerBox) && !box.closest(pageSelector.talkDock);
  return writes ? box : undefined;
}

function startPeek(viewport: Element, now: number): void {
  const box = boxToLeave();
  if (!box) return;
  const { top, foot } = visiblePart(viewport);
  const shade = () => shadeBand(viewport, foot - top);
  const sizes = new ResizeObserver(shade);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => (fingerDown ? wait() : returnToBox(started)), endAfterMs);
  };
  const stop = () => {
    clearTimeout(timer);
    sizes.disconnect();
    unmarkRoot();
  };
  const started: ScrollPeek = {
    box,
    selection: [box.selectionStart, box.selectionEnd],
    viewport,
    lastScroll: now,
    shade,
    wait,
    stop,
  };
  peek = started;

  document.documentElement.classList.add('scroll-peek');
  for (const element of [viewport, footerOf(viewport)]) if (element) sizes.observe(element);
  box.blur();
  if (!readBars().pinned) changeBars({ hiddenByScroll: true, tuckable: false });
  shade();
  wait();
}

function extendPeek(running: ScrollPeek, scrolled: Element, now: number): void {
  if (scrolled !== running.viewport) return;
  running.shade();
  if (!isUserScroll(now) && now - running.lastScroll > momentumPauseMs) return;
  running.lastScroll = now;
  running.wait();
}

/** Starts a peek (keyboard and bars hidden for a moment) when the user scrolls the messages while typing. */
export function followPeeks(signal: AbortSignal): void {
  let start: PeekStart | undefined;

  const onScroll = ({ target }: Event) => {
    if (!(target instanceof Element) || !target.matches(pageSelector.threadViewport)) return;
    const now = performance.now();
    if (peek) return extendPeek(peek, target, now);
    const counts = isUserScroll(now) && isTextFieldFocused() && !isDpad();
    const next = counts ? scrollTowardsPeek(start, { viewport: target, top: extentOf(target).top }) : undefined;
    start = next === 'peek' ? undefined : next;
    if (next === 'peek') startPeek(target, now);
  };
  const onFocus = ({ target }: FocusEvent) => {
    const back = target === peek?.box;
    endPeek();
    if (back) unfold();
  };
  const onTouch = ({ touches }: TouchEvent) => {
    fingerDown = touches.length > 0;
  };

  const options = { signal, capture: true, passive: true };
  window.addEventListener('scroll', onScroll, options);
  window.addEventListener('focusin', onFocus, options);
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
    window.addEventListener(type, onTouch, options);
  const stopVisibility = onPageVisibility((visible) => visible || endPeek());
  // The question takes the place of what was being written.
  const stopBars = subscribeBars(() => readBars().questionUp && endPeek());
  signal.addEventListener('abort', () => {
    stopVisibility();
    stopBars();
    endPeek();
  });
}
