import { appendToDraft } from '~/core/sessions/drafts/drafts';
import { joinSharedFiles } from '~/core/thread/sharedFiles';

/** An open composer, which takes what is shared in place of its stored draft. */
export interface DraftTarget {
  attach(paths: string[]): void;
  add(text: string): void;
}

const targets = new Map<string, DraftTarget>();

/** Sends what is shared into a draft to this target. Returns a function that unregisters it. */
export function registerDraftTarget(draftKey: string, target: DraftTarget): () => void {
  targets.set(draftKey, target);
  return () => {
    if (targets.get(draftKey) === target) targets.delete(draftKey);
  };
}

/** Whether a composer shows this draft. Changing the stored one would then be undone by the next keystroke. */
export const isDraftOpen = (draftKey: string) => targets.has(draftKey);

/** Adds words and uploaded files to a draft: to its open composer, else to the stored one. */
export function addToDraft(draftKey: string, { text = '', paths = [] }: { text?: string; paths?: string[] }): void {
  const words = text.trim();
  const target = targets.get(draftKey);
  if (!target) {
    if (words || paths.length) appendToDraft(draftKey, joinSharedFiles(words, paths));
    return;
  }
  if (words) target.add(words);
  if (paths.length) target.attach(paths);
}
