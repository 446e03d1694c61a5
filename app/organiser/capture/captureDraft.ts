import * as v from 'valibot';
import { boxOf } from '~/core/sessions/drafts/box';
import { type ReplyTarget, readDraft, replyTarget } from '~/core/sessions/drafts/drafts';
import { maybe } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { appendWords } from '~/shell/controls/mic/appendWords';

export const draftKey = '(capture)';

const returnedWords = v.object({
  /** The time that the draft got by it. Whatever the user does with the words gives them another one. */
  at: v.number(),
  replyTo: maybe(replyTarget),
});

/** What a refusal has put back into the box last. */
const returned = storedStore<v.InferOutput<typeof returnedWords>>('mivora.capture.returned', returnedWords, { at: 0 });

/** Call it once a refusal has filled the box. */
export const noteReturned = (replyTo: ReplyTarget | null) =>
  returned.set({ at: readDraft(draftKey).at, replyTo: replyTo ?? undefined });

/**
 * Adds dictated words to the box, wherever the user is by now. What was refused never joins them: it waits beside the box, and
 * the new words are for `replyTo`.
 */
export function addHeard(heard: string, replyTo: ReplyTarget | null): void {
  const box = boxOf(draftKey);
  const refused = returned.get();
  if (!box.isBlank() && readDraft(draftKey).at === refused.at) {
    // The kind that was chosen since is for the next one.
    box.setTarget(refused.replyTo ?? null);
    box.layAside();
    box.setTarget(replyTo);
  }
  box.write(appendWords(box.content().words, heard));
}
