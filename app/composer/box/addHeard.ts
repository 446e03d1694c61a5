import { boxOf } from '~/core/sessions/drafts/box';
import { appendWords } from '~/shell/controls/mic/appendWords';

/** Adds dictated words to a box. The user may have left its page while they spoke. */
export function addHeard(draftKey: string, words: string): void {
  const box = boxOf(draftKey);
  box.write(appendWords(box.content().words, words));
}
