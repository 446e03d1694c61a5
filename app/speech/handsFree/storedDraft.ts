import { pushDraft, readDraft } from '~/core/sessions/drafts/drafts';
import {
  addSend,
  addToDraft,
  boxTarget,
  boxText,
  discardSend,
  findSend,
  returnToBox,
  writeBox,
} from '~/core/thread/sends';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { joinDictated } from '~/speech/dictation/spokenEditing';

/** What a conversation keeps of its text box, also when its page has gone. */
export interface StoredDraft {
  text(): string;
  /** Adds a message of its own. */
  add(words: string): void;
  /** Adds words right after what the box holds, as a dictation does. */
  continue(words: string): void;
  /**
   * Keeps words out of the box for a while: all that it holds, unless others are given. Returns a function that puts
   * them back; the end of the page does so, too.
   */
  layAside(words?: string): () => void;
}

export const storedDraft = (key: string): StoredDraft => ({
  text: () => boxText(key),
  add: (words) => addToDraft(key, words),
  continue(added) {
    const { words, files } = splitSharedFiles(boxText(key));
    writeBox(key, joinSharedFiles(joinDictated(words, added), files));
    void pushDraft(key);
  },
  layAside(words) {
    const replyTo = boxTarget(readDraft(key)) ?? undefined;
    const id =
      words === undefined
        ? addSend(key, { text: boxText(key), replyTo }, { aside: true, fromBox: true })
        : addSend(key, { text: words }, { aside: true });
    return () => {
      const laidAside = findSend(key, id);
      discardSend(key, id);
      if (laidAside) returnToBox(key, laidAside);
    };
  },
});
