import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { dodgeSoon, isShown, lowestEnd, stopDodging } from './dodgeWindow';
import { findPageKeys } from './pageKeys';
import { dropOf, liftOf, roomBeside } from './room';

const footSelector =
  '.page .composer, .page .speech-bar, .page > .dock > :not(.fab), .page .reading-popup, .page .footer';
const questionFoot = '.page .speech-bar, .page .reading-popup, .page .ask-dock .send-answer';
const headerParts = '.page > .bar, .page > .tabs, .page .agents-strip, .page .move-pending';
const micGap = 54;

const root = () => document.documentElement;
const all = (selector: string) => [...document.querySelectorAll(selector)];
const boxOf = (element: Element) => element.getBoundingClientRect();
const shownBoxes = (selector: string) => all(selector).filter(isShown).map(boxOf);

function setLength(name: string, px: number | undefined): void {
  if (px === undefined) root().style.removeProperty(name);
  else root().style.setProperty(name, `${px}px`);
}

/** Tells an element's style sheet how much to leave free beside it. */
function leaveRoom(property: string, name: string, px: number): void {
  setLength(property, px || undefined);
  root().classList.toggle(name, px > 0);
}

/** What the keys at the window's foot stand over. */
export const footElements = () => all(root().classList.contains('question-up') ? questionFoot : footSelector);

function topOf(element: Element): number {
  const { top, height } = boxOf(element);
  const dock = element.matches('.send-answer') && element.closest('.ask-dock');
  // The key may be scrolled out of its dock, and comes up at the dock's foot.
  return dock ? Math.min(top, boxOf(dock).bottom - height) : top;
}

function bottomKeysHeight(): number {
  const [mic] = all('.floating-mic');
  if (mic) return micGap + boxOf(mic).height;
  return shownBoxes('.bars-corner-bottom')[0]?.height ?? 0;
}

/** Where an element must end at the latest for its margin to hold the keys. */
const endWithMargin = (element: Element) =>
  boxOf(element).right + Number.parseFloat(getComputedStyle(element).marginRight);

function roomBesidePlayer(): number {
  const [player] = all('.page .speech-bar');
  if (!player) return 0;
  const { top, bottom } = boxOf(player);
  const beside = shownBoxes('.bars-corner-bottom, .floating-mic .mic').filter(
    (key) => key.top < bottom && key.bottom > top,
  );
  return roomBeside(endWithMargin(player), beside);
}

function roomBesideComposer(): number {
  const [composer] = all('.page .thread:not(.docked) .footer .composer').filter(isShown);
  return composer ? roomBeside(endWithMargin(composer), shownBoxes('.bars-corner-bottom, .floating-mic')) : 0;
}

/** Reads where the page leaves room for the corner keys, and tells the style sheets. */
export function measureCorners(): void {
  const { classList } = root();
  classList.toggle('keyboard-up', isKeyboardUp());
  findPageKeys();

  const tops = footElements().filter(isShown).map(topOf);
  const { lift, capped } = liftOf({
    window: innerHeight,
    footTop: tops.length ? Math.min(...tops) : undefined,
    topEnd: lowestEnd('.bars-corner-top, .thread-keys') ?? 0,
    bottomHeight: bottomKeysHeight(),
  });
  setLength('--corner-lift', lift);
  leaveRoom('--corner-inset', 'corner-over', lift === undefined ? 0 : roomBesidePlayer());
  leaveRoom('--box-inset', 'box-over', capped ? roomBesideComposer() : 0);
  const headerEnds = classList.contains('bars-hidden') ? [] : shownBoxes(headerParts).map(({ bottom }) => bottom);
  setLength('--corner-drop', dropOf(innerHeight, headerEnds));
  dodgeSoon();
}

/** Takes back all that the measuring has told the page. */
export function clearCorners(): void {
  for (const name of ['--corner-lift', '--corner-drop']) setLength(name, undefined);
  leaveRoom('--corner-inset', 'corner-over', 0);
  leaveRoom('--box-inset', 'box-over', 0);
  root().classList.toggle('keyboard-up', false);
  stopDodging();
}
