const boxOf = (composer: string) => document.querySelector<HTMLTextAreaElement>(`${composer} textarea`);

/** The text box that the user writes into: the dock's, where one is open. */
export const findComposerBox = () => boxOf('.talk-dock .composer') ?? boxOf('.composer');

/** Takes the user to the end of what they are writing. */
export function focusComposer(): void {
  const box = findComposerBox();
  if (!box) return;
  const page = document.documentElement;
  page.classList.add('composing');
  box.addEventListener('blur', () => page.classList.remove('composing'), { once: true });
  box.focus();
  box.setSelectionRange(box.value.length, box.value.length);
}

const againMs = 50;

/** Does so once the question that stands in the way has gone. After a moment it gives up. */
export function focusComposerSoon(tries = 30): void {
  const box = findComposerBox();
  if (box?.checkVisibility() && !document.querySelector('.question-card')) focusComposer();
  else if (tries > 0) setTimeout(() => focusComposerSoon(tries - 1), againMs);
}
