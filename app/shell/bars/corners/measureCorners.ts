import { createStore } from '~/lib/store';
import { setFloatingLength } from '~/shell/bars/floatingLengths';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { byClass, findAroundMessages, inPage, pageClass, pageSelector } from '~/shell/pageSelectors';
import { dodgeSoon, isShown, lowestBottom, stopDodging } from './dodgeWindow';

/** Which of the hidden header's keys the corners must offer. */
export const pageKeys = createStore({ menu: false, tags: false });

/** The page's own menu key, which the one in the corner presses. */
export const pageMenuKey = () => findAroundMessages(pageSelector.menuKey)[0];

function findPageKeys(): void {
  const menu = pageMenuKey() !== undefined;
  const tags = findAroundMessages(pageSelector.pageWithTags).length > 0;
  pageKeys.set((now) => (now.menu === menu && now.tags === tags ? now : { menu, tags }));
}

const gapOver = 24;
const gapUnder = 8;
const gapBeside = 6;

/** What the corner keys must keep clear of, in px of the window. */
interface CornerRoom {
  window: number;
  /** The top edge of the highest element at the bottom of the window, if any. */
  bottomEdge?: number;
  /** The bottom edge of the top keys and the height of the bottom keys; 0 if absent. */
  topEnd: number;
  bottomHeight: number;
}

/** The bottom keys' distance from the window's bottom, and whether the top keys limited it. */
export function liftOf({ window, bottomEdge, topEnd, bottomHeight }: CornerRoom): { lift?: number; capped: boolean } {
  if (bottomEdge === undefined) return { capped: false };
  const wanted = Math.max(0, Math.round(window - bottomEdge + gapOver));
  if (topEnd <= 0 || bottomHeight <= 0) return { lift: wanted, capped: false };
  const highest = Math.max(0, Math.round(window - topEnd - gapUnder - bottomHeight));
  return { lift: Math.min(wanted, highest), capped: highest < wanted };
}

/** The right margin that a wide element needs to clear the keys. */
export const roomBeside = (right: number, keys: { left: number }[]) =>
  Math.max(0, ...keys.map(({ left }) => Math.ceil(right - left + gapBeside)));

/** The top keys' position below the header. Elements in the window's lower half do not count as header. */
export function dropOf(window: number, headerEnds: number[]): number | undefined {
  const ends = headerEnds.filter((end) => end < window / 2);
  return ends.length ? Math.round(Math.max(...ends) + gapUnder) : undefined;
}

const micGap = 54;

const root = () => document.documentElement;
const boxOf = (element: Element) => element.getBoundingClientRect();

/** Sets the margin and class with which an element leaves room for the keys. */
function leaveRoom(property: `--${string}`, name: string, px: number): void {
  setFloatingLength(property, px || undefined);
  root().classList.toggle(name, px > 0);
}

/** The elements that the bottom keys must stay above. */
export function bottomElements(): Element[] {
  const players = inPage(pageClass.player, pageClass.readingPopup);
  if (root().classList.contains('question-up')) {
    return [...players, ...inPage(pageClass.sendAnswer).filter((key) => key.closest(pageSelector.questionDock))];
  }
  const docked = byClass('dock').flatMap((dock) => (dock.matches(pageSelector.dock) ? [...dock.children] : []));
  return [
    ...players,
    ...inPage(pageClass.composer, pageClass.footer),
    ...docked.filter((part) => !part.matches(`.${pageClass.actionKey}`)),
  ];
}

/** The visible header elements that the top keys must stay below. */
export const headerParts = () =>
  [
    ...byClass('bar', 'tabs').filter((part) => part.parentElement?.matches('.page')),
    ...inPage(pageClass.agentsStrip, pageClass.threadStrip),
  ].filter(isShown);

function topOf(element: Element): number {
  const { top, height } = boxOf(element);
  const dock = element.matches(`.${pageClass.sendAnswer}`) && element.closest(pageSelector.questionDock);
  // The key may be scrolled out of its dock; it would reappear at the dock's bottom.
  return dock ? Math.min(top, boxOf(dock).bottom - height) : top;
}

function bottomKeysHeight(): number {
  const [mic] = byClass(pageClass.floatingMic);
  if (mic) return micGap + boxOf(mic).height;
  const [corner] = byClass('bars-corner-bottom');
  return corner ? boxOf(corner).height : 0;
}

/** An element's right edge, including its margin. */
const endWithMargin = (element: Element) =>
  boxOf(element).right + Number.parseFloat(getComputedStyle(element).marginRight);

function roomBesidePlayer(): number {
  const [player] = inPage(pageClass.player);
  if (!player) return 0;
  const { top, bottom } = boxOf(player);
  const mics = byClass(pageClass.mic).filter((mic) => mic.closest(`.${pageClass.floatingMic}`));
  const keys = [...byClass('bars-corner-bottom'), ...mics].filter(isShown).map(boxOf);
  return roomBeside(
    endWithMargin(player),
    keys.filter((key) => key.top < bottom && key.bottom > top),
  );
}

function roomBesideComposer(): number {
  const [composer] = byClass(pageClass.composer).filter(
    (one) => one.closest(pageSelector.footer)?.closest(pageSelector.openThread) && isShown(one),
  );
  const keys = byClass('bars-corner-bottom', pageClass.floatingMic).filter(isShown);
  return composer ? roomBeside(endWithMargin(composer), keys.map(boxOf)) : 0;
}

/** Measures where the corner keys fit, and sets the CSS variables for it. */
export function measureCorners(): void {
  const { classList } = root();
  classList.toggle('keyboard-up', isKeyboardUp());
  findPageKeys();

  const tops = bottomElements().filter(isShown).map(topOf);
  const { lift, capped } = liftOf({
    window: innerHeight,
    bottomEdge: tops.length ? Math.min(...tops) : undefined,
    topEnd: lowestBottom('bars-corner-top', pageClass.threadKeys) ?? 0,
    bottomHeight: bottomKeysHeight(),
  });
  const headerEnds = classList.contains('bars-hidden') ? [] : headerParts().map((part) => boxOf(part).bottom);
  // All of the page has been read by here. Reading it after a change would lay it out once more.
  setFloatingLength('--corner-lift', lift);
  setFloatingLength('--corner-drop', dropOf(innerHeight, headerEnds));
  leaveRoom('--corner-inset', 'corner-over', lift === undefined ? 0 : roomBesidePlayer());
  leaveRoom('--box-inset', 'box-over', capped ? roomBesideComposer() : 0);
  dodgeSoon();
}

/** Removes the variables and classes that `measureCorners` has set. */
export function clearCorners(): void {
  for (const name of ['--corner-lift', '--corner-drop'] as const) setFloatingLength(name, undefined);
  leaveRoom('--corner-inset', 'corner-over', 0);
  leaveRoom('--box-inset', 'box-over', 0);
  root().classList.remove('keyboard-up');
  stopDodging();
}
