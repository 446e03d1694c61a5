/*
 * Judges from the path and the live document whether the user is occupied, keeping nothing between
 * calls.
 */
import { pageSelector } from '~/shell/pageSelectors';

const busyPaths = ['/pairing', '/welcome', '/device'];
/**
 * Boxes, buttons and sliders can hold the focus without any text being entered, so they are left
 * out.
 */
const typing = 'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="range"])';

function isTyping(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(typing));
}

const isVideoPlaying = () => [...document.querySelectorAll('video')].some(({ paused }) => !paused);

/** Whether the user is doing something that must keep the screen on. */
export const isBusyScreen = (path: string) =>
  busyPaths.includes(path) ||
  isTyping() ||
  document.documentElement.classList.contains('mic-open') ||
  document.querySelector(pageSelector.keepsScreenOn) !== null ||
  isVideoPlaying();
