import { readDraft } from '~/core/sessions/drafts/drafts';
import { addSend, addToDraft, boxTarget, boxText, discardSend, findSend, returnToBox } from '~/core/thread/sends';

/** What a conversation keeps of its text box, also when its page has gone. */
export interface StoredDraft {
  text(): string;
  add(words: string): void;
  /** Empties the box for a while. Returns a function that puts everything back; the end of the page does so, too. */
  layAside(): () => void;
}

export const storedDraft = (key: string): StoredDraft => ({
  text: () => boxText(key),
  add: (words) => addToDraft(key, words),
  layAside() {
    const replyTo = boxTarget(readDraft(key)) ?? undefined;
    const id = addSend(key, { text: boxText(key), replyTo }, { aside: true, fromBox: true });
    return () => {
      const laidAside = findSend(key, id);
      discardSend(key, id);
      if (laidAside) returnToBox(key, laidAside);
    };
  },
});
