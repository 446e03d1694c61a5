import type { ComposerText } from '~/composer/composerText';
import { draftStore, pushDraft, readDraft, syncDraft } from '~/core/sessions/drafts/drafts';
import { boxText, joinMessages, layEditAside, writeBox } from '~/core/thread/sends';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { mergeUnique } from '~/lib/data/lists';
import { onPageVisibility } from '~/lib/dom/visibility';
import type { Store } from '~/lib/store';
import { steadyNow } from '~/lib/time';

const pushAfterMs = 800;
/** Another device may have written something since, which the next letter here must not replace. */
const askAgainMs = 5_000;

/**
 * Shows a conversation's stored draft in a composer, and stores what is typed there. Everything else that changes the
 * draft, in this tab or another, only changes what is stored. Returns a function that ends it.
 */
export function keepComposerDraft(session: string, composer: ComposerText, files: Store<string[]>): () => void {
  /** A change is on its way between the composer and what is stored. */
  let isCopying = false;
  /** What the composer last showed or wrote. */
  let known = '';
  let timer: ReturnType<typeof setTimeout> | undefined;
  let askedAt = 0;

  const sync = () => {
    askedAt = steadyNow();
    void syncDraft(session, joinMessages);
  };
  const stored = () => `${readDraft(session).at} ${boxText(session)}`;
  const copy = (change: () => void) => {
    if (isCopying) return;
    isCopying = true;
    change();
    known = stored();
    isCopying = false;
  };
  const show = () =>
    copy(() => {
      // The server has taken the draft.
      if (stored() === known) return;
      const { words, files: paths } = splitSharedFiles(boxText(session));
      files.set(paths);
      composer.set(words);
    });
  /** With `keepalive`, the request outlives the page. */
  const push = (keepalive?: boolean) => {
    clearTimeout(timer);
    void pushDraft(session, keepalive);
  };
  const save = () =>
    copy(() => {
      const text = joinSharedFiles(composer.get(), files.get());
      if (text === boxText(session)) return;
      if (steadyNow() - askedAt > askAgainMs) sync();
      writeBox(session, text);
      clearTimeout(timer);
      timer = setTimeout(push, pushAfterMs);
    });
  show();
  const unsubscribe = [
    draftStore(session).subscribe(show),
    composer.subscribe(save),
    files.subscribe(save),
    onPageVisibility((visible) => (visible ? sync() : push(true))),
  ];
  sync();
  return () => {
    for (const stop of unsubscribe) stop();
    push(true);
  };
}

/** Where the caret of the text box is, and where it goes. */
export interface Caret {
  get(): number | undefined;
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
  /** Puts a text into the box. Does nothing unless the box is blank. */
  restore(text: string): void;
  /**
   * Puts a text before the draft, and the caret between the two. With `isLate` the caret stays: the user may have begun to
   * write meanwhile. An own message that is being edited gives up the box.
   */
  put(text: string, isLate?: boolean): void;
  /** Puts a text where the caret is, or on lines of its own below that. */
  insert(text: string, ownLines?: boolean): void;
  attach(paths: string[]): void;
  detach(path: string): void;
}

export function composerHandle(session: string, caret: Caret): ComposerHandle {
  const content = () => splitSharedFiles(boxText(session));
  const change = (words: string, paths: string[]) => {
    writeBox(session, joinSharedFiles(words, paths));
    void pushDraft(session);
  };
  return {
    restore(text) {
      const { words, files } = content();
      if (!words.trim()) change(splitSharedFiles(text).words, mergeUnique(files, splitSharedFiles(text).files));
    },
    put(text, isLate) {
      layEditAside(session);
      const present = content().words.length;
      const at = caret.get() ?? present;
      const { words, files } = splitSharedFiles(joinMessages(text, boxText(session)));
      change(words, files);
      caret.place(isLate && present ? words.length - present + at : splitSharedFiles(text).words.length);
    },
    insert(text, ownLines) {
      const { words, files } = content();
      const added = splitSharedFiles(text);
      if (!added.words.trim()) return change(words, mergeUnique(files, added.files));
      const next = (ownLines ? insertLines : insertWords)(words, added.words, caret.get());
      change(next.text, mergeUnique(files, added.files));
      caret.place(next.caret);
    },
    attach(paths) {
      const { words, files } = content();
      change(words, mergeUnique(files, paths));
    },
    detach(path) {
      const { words, files } = content();
      change(
        words,
        files.filter((attached) => attached !== path),
      );
    },
  };
}
