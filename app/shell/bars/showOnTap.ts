import { isDpad } from '~/shell/dpad/dpadMode';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { isMainPress, type PointerAt, slop, travelOf } from '~/shell/gestures/press';
import { pageSelector } from '~/shell/pageSelectors';
import { readBars, showBars } from './bars';
import { endPeek, isPeeking } from './peek';

/** Elements that handle taps themselves. */
const ownTaps = [
  'a, button, input, textarea, select, label, summary, details, video, audio, iframe',
  '[contenteditable]:not([contenteditable="false"])',
  ...['button', 'link', 'slider', 'menuitem', 'checkbox', 'switch', 'tab', 'option', 'dialog', 'menu', 'listbox'].map(
    (role) => `[role="${role}"]`,
  ),
  pageSelector.ownTaps,
].join();

/** Whether a tap on this target hits nothing interactive. */
const isPlainContent = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.page') !== null && !target.closest(ownTaps);

const longestTapMs = 500;

/** Whether a press is still short and close enough to be a tap. */
function isStillTap(start: PointerAt, now: PointerAt): boolean {
  const { dx, dy, ms } = travelOf(start, now);
  return Math.hypot(dx, dy) <= slop && ms <= longestTapMs;
}

const isTextSelected = () => getSelection()?.isCollapsed === false;

/** Whether a tap on the content would bring the bars back. */
function awaitsTap(): boolean {
  const { pinned, hiddenByScroll, questionUp } = readBars();
  return (pinned || hiddenByScroll) && !questionUp;
}

/** Brings the bars back when the user taps non-interactive content. */
export function showOnTap(signal: AbortSignal): void {
  let press: PointerAt | undefined;
  const drop = () => {
    press = undefined;
  };
  const check = (event: PointerEvent) => {
    if (press?.pointerId === event.pointerId && !isStillTap(press, event)) drop();
  };

  const onClick = (event: MouseEvent) => {
    const isTap = press !== undefined;
    drop();
    if (!isTap) return;
    if (isPeeking()) return endPeek();
    const meant = awaitsTap() && !isTextSelected() && !isTextFieldFocused() && !isDpad();
    if (!meant || !isPlainContent(event.target)) return;
    // Deferred, so that the target's own handlers can prevent it.
    setTimeout(() => {
      if (!event.defaultPrevented && awaitsTap()) showBars();
    });
  };

  const options = { signal, capture: true, passive: true };
  const onPointerDown = (event: PointerEvent) => {
    if (isMainPress(event)) press = isTextSelected() ? undefined : event;
  };
  window.addEventListener('pointerdown', onPointerDown, options);
  window.addEventListener('pointermove', check, options);
  window.addEventListener('pointerup', check, options);
  window.addEventListener('pointercancel', drop, options);
  window.addEventListener('scroll', drop, options);
  window.addEventListener('click', onClick, options);
}
