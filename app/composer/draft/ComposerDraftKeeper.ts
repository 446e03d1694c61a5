import type { ComposerText } from '~/composer/composerText';
import type { Draft } from '~/core/sessions/drafts/drafts';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { mergeUnique } from '~/lib/data/lists';
import type { Store } from '~/lib/store';

const pushAfterMs = 800;

/**
 * How everything but typing changes what is being written, so that the draft stays in step. The texts name their files
 * in "Shared file:" lines.
 */
export interface ComposerHandle {
  /** Keeps a text as the draft while the box stays empty; does nothing once the user writes something else. */
  keep(text: string): void;
  /** Puts a text back into the empty box; does nothing once the user writes something else. */
  restore(text: string): void;
  /** Puts a text before what is in the box, and the caret between the two. */
  put(text: string): void;
  /** Puts a text where the caret is. */
  insert(text: string): void;
  /** Takes everything out of the composer. */
  take(): string;
  /** Takes a text out that was kept here while it could not be sent; does nothing when the box says something else. */
  drop(text: string): void;
  takeFiles(): string[];
  attach(paths: string[]): void;
  detach(path: string): void;
}

export interface ComposerDraftKeeper extends ComposerHandle {
  /** Loads a conversation's draft and keeps it from then on. Answers how to leave it. */
  open(session: string): () => void;
  /** Sends the draft to the server at once, while the page may be going. */
  flush(): void;
}

/** Where drafts are kept, and the caret of the text box. */
export interface DraftDeps {
  read(session: string): Draft;
  write(session: string, text: string): void;
  push(session: string, keepalive?: boolean): unknown;
  /** The server's draft where it is newer than the device's. */
  pull(session: string, signal: AbortSignal): Promise<Draft | null | undefined>;
  adopt(session: string, draft: Draft): void;
  /** Tells what another tab makes of the draft. */
  follow(session: string, changed: (before: Draft, now: Draft) => void): () => void;
  caret(): number | undefined;
  placeCaret(at: number): void;
}

/** The text with the words at the caret, apart from their neighbours, and the caret behind them. */
export function insertWords(text: string, words: string, at = text.length): { text: string; caret: number } {
  const before = text.slice(0, at);
  const after = text.slice(at);
  const start = before + (/\S$/.test(before) ? ' ' : '') + words + (/^\s/.test(after) ? '' : ' ');
  return { text: start + after, caret: start.length };
}

/** Keeps what is being written in a composer as the draft of its conversation, here and on the server. */
export function createComposerDraftKeeper(
  composer: ComposerText,
  files: Store<string[]>,
  deps: DraftDeps,
): ComposerDraftKeeper {
  let session = '';
  /** The words as the keeper last saw or set them: any others were typed. */
  let seen = '';
  /** Something was changed here since the draft was loaded, so the server's copy comes too late. */
  let changed = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const written = () => joinSharedFiles(composer.get(), files.get());
  const isEmpty = () => !composer.get().trim();

  const set = (words: string, paths: string[]) => {
    files.set(paths);
    seen = words;
    composer.set(words);
  };
  const save = (text = written()) => {
    changed = true;
    if (session) deps.write(session, text);
  };
  const push = (keepalive?: boolean) => {
    clearTimeout(timer);
    if (session) deps.push(session, keepalive);
  };
  const change = (words: string, paths: string[], keepalive?: boolean) => {
    set(words, paths);
    save();
    push(keepalive);
  };

  const attach = (paths: string[]) => change(composer.get(), mergeUnique(files.get(), paths));

  const show = (draft: Draft) => {
    const { words, files: paths } = splitSharedFiles(draft.text);
    set(words, paths);
  };
  /** Tabs that show the same words stay in step: each would else put its own draft in the place of the other's. */
  const followTab = (before: Draft, now: Draft) => {
    if (written().trim() === before.text.trim()) show(now);
  };
  const follow = () => {
    if (composer.get() === seen) return;
    seen = composer.get();
    save();
    clearTimeout(timer);
    timer = setTimeout(push, pushAfterMs);
  };
  const askServer = async (signal: AbortSignal) => {
    const newer = await deps.pull(session, signal);
    if (!newer || signal.aborted) return;
    if (changed) return push();
    deps.adopt(session, newer);
    show(newer);
  };

  return {
    open(next) {
      if (!next) return () => {};
      session = next;
      changed = false;
      const draft = deps.read(session);
      if (draft.text.trim()) show(draft);
      else set(composer.get(), []);
      const unfollow = composer.subscribe(follow);
      const unfollowTab = deps.follow(session, followTab);
      const asking = new AbortController();
      void askServer(asking.signal);
      return () => {
        asking.abort();
        unfollow();
        unfollowTab();
        push(true);
        session = '';
      };
    },
    flush: () => push(true),

    keep(text) {
      if (!isEmpty()) return;
      save(text);
      push();
    },
    restore(text) {
      if (!isEmpty()) return;
      const { words, files: paths } = splitSharedFiles(text);
      change(words, mergeUnique(files.get(), paths));
    },
    put(text) {
      const { words, files: paths } = splitSharedFiles(text);
      const present = composer.get().trim();
      change([words, present].filter(Boolean).join('\n\n'), mergeUnique(paths, files.get()));
      deps.placeCaret(words.length);
    },
    insert(text) {
      const { words, files: paths } = splitSharedFiles(text);
      if (paths.length) attach(paths);
      if (!words.trim()) return;
      const { text: next, caret } = insertWords(composer.get(), words, deps.caret());
      change(next, files.get());
      deps.placeCaret(caret);
    },
    take() {
      const text = written();
      if (text) change('', [], true);
      return text;
    },
    drop(text) {
      if (written().trim() === text.trim()) change('', []);
    },
    takeFiles() {
      const taken = files.get();
      if (!taken.length) return taken;
      files.set([]);
      save();
      return taken;
    },
    attach,
    detach: (path) =>
      change(
        composer.get(),
        files.get().filter((attached) => attached !== path),
      ),
  };
}
