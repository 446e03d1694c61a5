import { splitSharedFiles } from '~/core/model/sharedFiles';
import { type BoxMessage, boxOf, joinMessages } from '~/core/sessions/drafts/box';
import { sameJson } from '~/lib/data/records';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

/** What a box held before the user cleared it. */
interface ClearedBox extends BoxMessage {
  draftKey: string;
  id: string;
}

const undoMs = 6_000;

/** It outlives the composer, so that the user can leave and return to it. */
export const clearedBox = createStore<ClearedBox | null>(null);

/** What a box holds now, with all that it is for. */
export const shownIn = (draftKey: string) => ({ id: boxOf(draftKey).id(), ...boxOf(draftKey).message() });

/** Remembers for a while what a box holds, or words beside it. Call it before they are cleared. */
export function rememberCleared(draftKey: string, words: Omit<ClearedBox, 'draftKey'> = shownIn(draftKey)): void {
  const cleared = { ...words, draftKey };
  clearedBox.set(cleared);
  afterVisible(undoMs, () => clearedBox.set((last) => (last === cleared ? null : last)));
}

/** Puts it back, before what has been typed since. Other words that have the box by now keep it. */
export function undoClear({ draftKey, id, ...held }: ClearedBox): void {
  clearedBox.set(null);
  const box = boxOf(draftKey);
  if (box.id() !== id) box.put(held, 'apart');
  else if (!held.choices && sameJson(box.target() ?? undefined, held.replyTo)) {
    box.change(id, () => splitSharedFiles(joinMessages(held.text, box.text())));
    box.noteUnsent(held.unsent ?? []);
  } else box.put(held, 'first');
}
