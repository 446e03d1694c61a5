import type { ComposerText } from '~/composer/composerText';
import { splitSharedFiles, trimLines } from '~/core/model/sharedFiles';
import { type BoxContent, boxOf } from '~/core/sessions/drafts/box';
import { closeBox, noteTouch, openBox, pushLast, syncDraft } from '~/core/sessions/drafts/serverDraft';
import { pendingSends } from '~/core/sessions/sends/sends';
import { mergeUnique } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';
import { onPageVisibility } from '~/lib/dom/visibility';
import type { Store } from '~/lib/store';

const syncAfterMs = 800;

/**
 * Shows a conversation's box in a composer, and keeps what is typed there. Everything else that changes the box, in this
 * tab or another, only changes what is stored. Returns a function that ends it.
 */
export function keepComposerDraft(session: string, composer: ComposerText, files: Store<string[]>): () => void {
  // What an earlier page was sending may come back to the box.
  pendingSends(session);
  const box = boxOf(session);
  /** A change is on its way between the composer and what is stored. */
  let isCopying = false;
  /** What the composer last showed or wrote. */
  let known: BoxContent | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const sync = () => {
    clearTimeout(timer);
    void syncDraft(session);
  };
  const copy = (change: () => void) => {
    if (isCopying) return;
    isCopying = true;
    change();
    known = box.content();
    isCopying = false;
  };
  const show = () =>
    copy(() => {
      const content = box.content();
      // The server has taken the draft.
      if (sameJson(content, known)) return;
      files.set(content.files);
      // Beside files, the stored words lack a line that the user has just begun.
      if (!content.words || content.words !== trimLines(composer.get())) composer.set(content.words);
    });
  const save = () =>
    copy(() => {
      const [words, paths] = [composer.get(), files.get()];
      if (sameJson([words, paths], [known?.words, known?.files])) return;
      box.write(words, paths);
      noteTouch(session);
      clearTimeout(timer);
      timer = setTimeout(sync, syncAfterMs);
    });
  /** The page may end at any moment now. */
  const hide = () => {
    clearTimeout(timer);
    pushLast(session);
  };
  show();
  const unsubscribe = [
    box.subscribe(show),
    composer.subscribe(save),
    files.subscribe(save),
    onPageVisibility((visible) => (visible ? openBox(session) : hide())),
  ];
  openBox(session);
  return () => {
    for (const stop of unsubscribe) stop();
    closeBox(session);
    sync();
  };
}

/** Where the caret of the text box is, and where it goes. */
export interface Caret {
  get(): number | undefined;
  /** Call it once the box's text has changed. */
  place(at: number): void;
}

/** Inserts words at the caret, with spaces around them where needed. Returns the text and the caret after them. */
export function insertWords(text: string, words: string, at = text.length): { text: string; caret: number } {
  const before = text.slice(0, at);
  const after = text.slice(at);
  const start = before + (/\S$/.test(before) ? ' ' : '') + words + (/^\s/.test(after) ? '' : ' ');
  return { text: start + after, caret: start.length };
}

/** Inserts words below the line that the caret is in. */
export function insertLines(text: string, words: string, at = text.length): { text: string; caret: number } {
  const lineEnd = text.indexOf('\n', at);
  const before = lineEnd < 0 ? text : text.slice(0, lineEnd);
  const start = before + (/[^\n]$/.test(before) ? '\n' : '') + words + (/\s$/.test(words) ? '' : ' ');
  return { text: start + text.slice(before.length), caret: start.length };
}

/**
 * Changes to a conversation's box other than typing. They go to the stored draft, so they also work once the composer
 * has closed. The texts list their files in "Shared file:" lines.
 */
export interface ComposerHandle {
  /** Puts a text before the draft, and the caret between the two. An own message that is being edited gives up the box. */
  put(text: string): void;
  /** Puts a text where the caret is, or on lines of its own below that. */
  insert(text: string, ownLines?: boolean): void;
  attach(paths: string[]): void;
  detach(path: string): void;
}

export function composerHandle(session: string, caret: Caret): ComposerHandle {
  const box = boxOf(session);
  const change = (next: Parameters<typeof box.change>[1]) => box.change(box.id(), next);
  return {
    put(text) {
      box.show();
      box.put({ text }, 'first');
      caret.place(splitSharedFiles(text).words.length);
    },
    insert(text, ownLines) {
      const added = splitSharedFiles(text);
      let behind: number | undefined;
      change(({ words, files }) => {
        const paths = mergeUnique(files, added.files);
        if (!added.words.trim()) return { words, files: paths };
        const next = (ownLines ? insertLines : insertWords)(words, added.words, caret.get());
        behind = next.caret;
        return { words: next.text, files: paths };
      });
      if (behind !== undefined) caret.place(behind);
    },
    attach: box.attach,
    detach: box.detach,
  };
}
