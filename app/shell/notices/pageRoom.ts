import { hasJustTouched, noteKeysMoved } from '~/shell/gestures/movedKeys';
import { pageSelector } from '~/shell/pageSelectors';

const gapPx = 8;
let room: Record<'top' | 'bottom', CSSStyleDeclaration> | undefined;

function findRules() {
  if (room) return room;
  const sheet = new CSSStyleSheet();
  const addRule = (selector: string) =>
    (sheet.cssRules[sheet.insertRule(`${selector} {}`, sheet.cssRules.length)] as CSSStyleRule).style;
  room = { top: addRule(pageSelector.aboveContent), bottom: addRule(pageSelector.aboveDock) };
  document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
  return room;
}

const contentTop = () => document.querySelector('main')?.getBoundingClientRect().top ?? 0;

/** The height of each frame that lies over the page, with a gap. */
const heights = { top: new Map<Element, number>(), bottom: new Map<Element, number>() };

/**
 * Moves the content of a page away from the edge at which a frame of this height lies over it, so that all of its keys can
 * still be reached. Whoever has scrolled keeps their place.
 */
export function makePageRoom(edge: 'top' | 'bottom', frame: Element, own: number): void {
  const rule = findRules()[edge];
  heights[edge].set(frame, own && own + gapPx);
  const height = Math.round([...heights[edge].values()].reduce((sum, one) => sum + one, 0));
  if (!own) heights[edge].delete(frame);
  const margin = height ? `${height}px` : '';
  if (rule.marginBottom === margin) return;
  const isScrolled = window.scrollY > 0;
  const before = isScrolled ? contentTop() : 0;
  const { style } = document.documentElement;
  // The browser would do the same, but not on every page.
  style.setProperty('overflow-anchor', 'none');
  // Whoever puts a notice away sees the page move back.
  const isOwnDoing = Number.parseFloat(rule.marginBottom) > height && hasJustTouched();
  if (!isOwnDoing) noteKeysMoved(frame);
  rule.marginBottom = margin;
  if (isScrolled) window.scrollBy({ top: contentTop() - before, behavior: 'instant' });
  style.removeProperty('overflow-anchor');
}
