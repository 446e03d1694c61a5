import { sleep, steadyNow } from '~/lib/time';
import { pageSelector } from '~/shell/pageSelectors';
import { closeTopOverlay } from './backStack';

const lookEveryMs = 50;
/** A viewer closes by going back, which may take a second. */
const longestMs = 2_000;
const typingPauseMs = 4_000;

/** The boxes that the user has typed into, as opposed to those that a sheet has filled in. */
const typedInto = new WeakSet<EventTarget>();
let typedAt = Number.NEGATIVE_INFINITY;

/** Whether the user is typing, has just paused, or may write on, with the cursor still in a box with typed words. */
export function isTyping(): boolean {
  const box = document.activeElement as HTMLInputElement | null;
  // Switches and lists have a value, too, but no cursor.
  const isInWords = box?.selectionStart != null && typedInto.has(box) && box.value.trim() !== '';
  return isInWords || steadyNow() - typedAt < typingPauseMs;
}

/** Notes where and when the user types. Returns a function that stops it. */
export function watchTyping(): () => void {
  const note = ({ target }: Event) => {
    typedAt = steadyNow();
    if (target) typedInto.add(target);
  };
  window.addEventListener('input', note, true);
  return () => window.removeEventListener('input', note, true);
}

/** The words that the user has typed into what covers the page. A search isn't worth keeping. */
export function typedWords(): string[] {
  const boxes = document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
    `:is(${pageSelector.overlays}) :is(input, textarea:not([enterkeyhint="search"]))`,
  );
  return [...boxes]
    .filter((box) => ['text', 'textarea'].includes(box.type) && !box.readOnly && typedInto.has(box) && box.value.trim())
    .map(({ value }) => value);
}

/** Closes the menus, sheets and viewers that cover the page. `keep` gets the words that the user has typed there. */
export async function uncoverPage(keep: (words: string) => Promise<void>): Promise<void> {
  await Promise.all(typedWords().map(keep));
  const startedAt = steadyNow();
  while (document.querySelector(pageSelector.overlays) && steadyNow() - startedAt < longestMs) {
    closeTopOverlay();
    await sleep(lookEveryMs);
  }
}
