import * as v from 'valibot';
import { addHeard } from '~/composer/box/addHeard';
import { boxOf } from '~/core/sessions/drafts/box';
import { type ReplyTarget, readDraft } from '~/core/sessions/drafts/drafts';
import { storedStore } from '~/lib/store';

export const draftKey = '(capture)';

export type CaptureKind = 'todo' | 'note';

/** How the box keeps the kind with its words, also through a reload and a refusal. */
export const targetOf = (kind: CaptureKind): ReplyTarget | null =>
  kind === 'note' ? { id: '', text: '', action: 'note' } : null;

export const chooseKind = (kind: CaptureKind) => boxOf(draftKey).setTarget(targetOf(kind));

const returnedWords = v.object({
  /** The draft's time. It changes with whatever the user does with the words. */
  at: v.number(),
  kind: v.picklist(['todo', 'note']),
});

/** The words that a refusal has put back into the box last. */
const returned = storedStore<v.InferOutput<typeof returnedWords>>('mivora.capture.returned', returnedWords, {
  at: 0,
  kind: 'todo',
});

/** Call it once a refusal has filled the box. */
export function noteReturned(kind: CaptureKind): void {
  // The user may have chosen another kind since, for what comes next.
  chooseKind(kind);
  returned.set({ at: readDraft(draftKey).at, kind });
}

/** Adds dictated words of a kind to the box. What was refused never joins them: it waits beside the box. */
export function addHeardCapture(heard: string, kind: CaptureKind): void {
  const refused = returned.get();
  if (!boxOf(draftKey).isBlank() && readDraft(draftKey).at === refused.at) {
    chooseKind(refused.kind);
    boxOf(draftKey).layAside();
    chooseKind(kind);
  }
  addHeard(draftKey, heard);
}
