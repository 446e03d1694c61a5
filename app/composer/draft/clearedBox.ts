import { type BoxMessage, boxOf, joinMessages } from '~/core/sessions/drafts/box';
import { splitSharedFiles } from '~/core/thread/sharedFiles';
import { sameJson } from '~/lib/data/records';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

/** What a box held before the user cleared it. */
interface ClearedBox extends BoxMessage {
  draftKey: string;
}

const undoMs = 6_000;

/** It outlives the composer, so that the user can leave and return to it. */
export const clearedBox = createStore<ClearedBox | null>(null);

/** Remembers for a while what a box holds. Call it before the box is cleared. */
export function rememberCleared(draftKey: string): void {
  const cleared = { draftKey, ...boxOf(draftKey).message() };
  clearedBox.set(cleared);
  afterVisible(undoMs, () => clearedBox.set((last) => (last === cleared ? null : last)));
}

/** Puts it back, before what has been typed since. */
export function undoClear({ draftKey, ...held }: ClearedBox): void {
  clearedBox.set(null);
  const box = boxOf(draftKey);
  if (!held.choices && sameJson(box.target() ?? undefined, held.replyTo)) {
    const { words, files } = splitSharedFiles(joinMessages(held.text, box.text()));
    box.write(words, files);
    box.noteUnsent(held.unsent ?? []);
  } else box.giveBack(held);
}
