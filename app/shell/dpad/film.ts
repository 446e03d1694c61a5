import { isDpad } from './dpadMode';

const seekSeconds = 10;
/** After this long without a key press, the user just watches. While a film has the focus, the browser's controls cover it. */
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

/** Gives the focus back to the viewer once no key has been pressed for a while. From there, OK pauses the film. */
export function leaveFilmLater(): void {
  clearTimeout(leaving);
  leaving = window.setTimeout(() => {
    const focused = isDpad() ? document.activeElement : null;
    const viewer = focused?.closest<HTMLElement>('[role="dialog"]');
    const film = viewer?.querySelector('video');
    // Whoever has paused it may still be on their way to another key.
    if (film && (film === focused || !film.paused)) viewer?.focus();
  }, focusMs);
}
