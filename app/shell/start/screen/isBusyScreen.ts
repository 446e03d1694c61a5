const busyPaths = ['/pairing', '/welcome', '/device'];
const typing = 'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="range"])';
const open = '.question-card, .image-viewer';

function isTyping(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(typing));
}

const isVideoPlaying = () => [...document.querySelectorAll('video')].some(({ paused }) => !paused);

/** Whether the user is at something that the screen may not go black under. */
export const isBusyScreen = (path: string) =>
  busyPaths.includes(path) ||
  isTyping() ||
  document.documentElement.classList.contains('mic-open') ||
  document.querySelector(open) !== null ||
  isVideoPlaying();
