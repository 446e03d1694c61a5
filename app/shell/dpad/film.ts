import { isDpad } from './dpadMode';

const seekSeconds = 10;
/** So long after the last key, a film loses the focus. Until then, the browser leaves its controls over the picture. */
const focusMs = 3_000;

/** OK plays and pauses a film, Left and Right seek. On a television, the browser may leave all of that to the page. */
export function driveFilm(film: HTMLVideoElement, { key, repeat }: KeyboardEvent): void {
  if (key === 'ArrowLeft') film.currentTime -= seekSeconds;
  else if (key === 'ArrowRight') film.currentTime += seekSeconds;
  else if (repeat) return;
  else if (film.paused) film.play().catch(() => {});
  else film.pause();
}

let leaving = 0;

/** Gives the focus back to the viewer once no key has been pressed for a while. OK still pauses the film from there. */
export function leaveFilmLater(): void {
  clearTimeout(leaving);
  leaving = window.setTimeout(() => {
    const film = document.activeElement;
    if (isDpad() && film instanceof HTMLVideoElement) film.closest<HTMLElement>('[role="dialog"]')?.focus();
  }, focusMs);
}
