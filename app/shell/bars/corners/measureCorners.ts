import { byClass, inPage } from '~/shell/bars/byClass';
import { openThread } from '~/shell/bars/scrollers';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { dodgeSoon, isShown, lowestEnd, stopDodging } from './dodgeWindow';
import { findPageKeys } from './pageKeys';
import { dropOf, liftOf, roomBeside } from './room';

const micGap = 54;

const root = () => document.documentElement;
const boxOf = (element: Element) => element.getBoundingClientRect();

/** Sets a length on the root, or takes it away. The whole page is styled anew for it, so only a change is written. */
function setLength(name: string, px: number | undefined): void {
  const { style } = root();
  const length = px === undefined ? '' : `${px}px`;
  if (style.getPropertyValue(name) !== length) style.setProperty(name, length);
}

/** Tells an element's style sheet how much to leave free beside it. */
function leaveRoom(property: string, name: string, px: number): void {
  setLength(property, px || undefined);
  root().classList.toggle(name, px > 0);
}

/** What the keys at the window's foot stand over. */
export function footElements(): Element[] {
  const players = inPage('speech-bar', 'reading-popup');
  if (root().classList.contains('question-up')) {
    return [...players, ...inPage('send-answer').filter((key) => key.closest('.ask-dock'))];
  }
  const docked = byClass('dock').flatMap((dock) => (dock.matches('.page > .dock') ? [...dock.children] : []));
  return [...players, ...inPage('composer', 'footer'), ...docked.filter((part) => !part.matches('.fab'))];
}

/** The parts of the page's header that show, and that the top keys stand under. */
export const headerParts = () =>
  [
    ...byClass('bar', 'tabs').filter((part) => part.parentElement?.matches('.page')),
    ...inPage('agents-strip', 'thread-strip'),
  ].filter(isShown);

function topOf(element: Element): number {
  const { top, height } = boxOf(element);
  const dock = element.matches('.send-answer') && element.closest('.ask-dock');
  // The key may be scrolled out of its dock, and comes up at the dock's foot.
  return dock ? Math.min(top, boxOf(dock).bottom - height) : top;
}

function bottomKeysHeight(): number {
  const [mic] = byClass('floating-mic');
  if (mic) return micGap + boxOf(mic).height;
  const [corner] = byClass('bars-corner-bottom');
  return corner ? boxOf(corner).height : 0;
}

/** Where an element must end at the latest for its margin to hold the keys. */
const endWithMargin = (element: Element) =>
  boxOf(element).right + Number.parseFloat(getComputedStyle(element).marginRight);

function roomBesidePlayer(): number {
  const [player] = inPage('speech-bar');
  if (!player) return 0;
  const { top, bottom } = boxOf(player);
  const mics = byClass('mic').filter((mic) => mic.closest('.floating-mic'));
  const keys = [...byClass('bars-corner-bottom'), ...mics].filter(isShown).map(boxOf);
  return roomBeside(
    endWithMargin(player),
    keys.filter((key) => key.top < bottom && key.bottom > top),
  );
}

function roomBesideComposer(): number {
  const [composer] = byClass('composer').filter((one) => one.closest('.footer')?.closest(openThread) && isShown(one));
  const keys = byClass('bars-corner-bottom', 'floating-mic').filter(isShown);
  return composer ? roomBeside(endWithMargin(composer), keys.map(boxOf)) : 0;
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
    topEnd: lowestEnd('bars-corner-top', 'thread-keys') ?? 0,
    bottomHeight: bottomKeysHeight(),
  });
  setLength('--corner-lift', lift);
  leaveRoom('--corner-inset', 'corner-over', lift === undefined ? 0 : roomBesidePlayer());
  leaveRoom('--box-inset', 'box-over', capped ? roomBesideComposer() : 0);
  const headerEnds = classList.contains('bars-hidden') ? [] : headerParts().map((part) => boxOf(part).bottom);
  setLength('--corner-drop', dropOf(innerHeight, headerEnds));
  dodgeSoon();
}

/** Takes back all that the measuring has told the page. */
export function clearCorners(): void {
  for (const name of ['--corner-lift', '--corner-drop']) setLength(name, undefined);
  leaveRoom('--corner-inset', 'corner-over', 0);
  leaveRoom('--box-inset', 'box-over', 0);
  root().classList.remove('keyboard-up');
  stopDodging();
}
