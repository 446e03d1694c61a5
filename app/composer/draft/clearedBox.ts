import { boxChoices, noteUnsent, pushDraft, readDraft } from '~/core/sessions/drafts/drafts';
import { boxTarget, boxText, joinMessages, type Outgoing, returnToBox, writeBox } from '~/core/thread/sends';
import { sameJson } from '~/lib/data/records';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

/** What a box held before the user cleared it. */
interface ClearedBox extends Outgoing {
  draftKey: string;
}

const undoMs = 6_000;

/** It outlives the composer, so that the user can leave and return to it. */
export const clearedBox = createStore<ClearedBox | null>(null);

/** Remembers for a while what a box holds. Call it before the box is cleared. */
export function rememberCleared(draftKey: string): void {
  const { unsent, ...draft } = readDraft(draftKey);
  const replyTo = boxTarget(draft) ?? undefined;
  const cleared = { draftKey, text: boxText(draftKey), replyTo, unsent, choices: boxChoices(draftKey) };
  clearedBox.set(cleared);
  afterVisible(undoMs, () => clearedBox.set((last) => (last === cleared ? null : last)));
}

/** Puts it back, before what has been typed since. */
export function undoClear({ draftKey, ...held }: ClearedBox): void {
  clearedBox.set(null);
  if (!held.choices && sameJson(boxTarget(readDraft(draftKey)) ?? undefined, held.replyTo)) {
    writeBox(draftKey, joinMessages(held.text, boxText(draftKey)));
    noteUnsent(draftKey, held.unsent ?? []);
    void pushDraft(draftKey);
  } else returnToBox(draftKey, held);
}
