import { boxOf } from '~/core/sessions/drafts/box';
import { appendWords } from '~/shell/controls/mic/appendWords';

export const draftKey = '(capture)';

/** The box holds what was refused, and nobody has touched that since. */
let isReturned = false;

/** Call it once a refusal has filled the box. */
export function noteReturned(): void {
  const box = boxOf(draftKey);
  const returned = box.text();
  isReturned = true;
  const unsubscribe = box.subscribe(() => {
    if (box.text() === returned) return;
    isReturned = false;
    unsubscribe();
  });
}

/** Adds dictated words to the box, wherever the user is by now. What was refused never joins them: it waits beside the box. */
export function addHeard(heard: string): void {
  const box = boxOf(draftKey);
  if (isReturned) {
    const target = box.target();
    box.layAside();
    // The next one is of the same kind.
    box.setTarget(target);
  }
  box.write(appendWords(box.content().words, heard));
}
