import { type ComposerText, finishedText } from '~/composer/composerText';
import type { Draft } from '~/core/sessions/drafts/drafts';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { mergeUnique } from '~/lib/data/lists';
import type { Store } from '~/lib/store';

const pushAfterMs = 800;

/**
 * Every change to the composer other than typing goes through these, so that the draft stays up to date. The texts list
 * their files in "Shared file:" lines.
 */
export interface ComposerHandle {
  /** Stores a text as the draft without showing it. Does nothing unless the box is blank. */
  keep(text: string): void;
  /** Puts a text back into the box. Does nothing unless the box is blank. */
  restore(text: string): void;
  /** Puts a text before what is in the box, and the caret between the two. */
  put(text: string): void;
  /** Returns unsent words to the box, before whatever was typed since, or to the stored draft once it is closed. */
  putBack(text: string): void;
  /** Puts a text where the caret is. */
  insert(text: string): void;
  /** Empties the composer and returns its content. */
  take(): string;
  /** Empties the composer if it holds exactly this text, such as an unsent message that has now gone out. */
  drop(text: string): void;
  takeFiles(): string[];
  attach(paths: string[]): void;
  detach(path: string): void;
}

export interface ComposerDraftKeeper extends ComposerHandle {
  /** Loads a conversation's draft and keeps it from then on. Returns a function that closes it. */
  open(session: string): () => void;
  /** Pushes the draft at once, in a request that outlives the page. */
  flush(): void;
}

/** Where drafts are kept, and the caret of the text box. */
export interface DraftDeps {
  read(session: string): Draft;
  write(session: string, text: string): void;
  push(session: string, keepalive?: boolean): unknown;
  /** The server's draft if it is newer than the device's. */
  pull(session: string, signal: AbortSignal): Promise<Draft | null | undefined>;
  adopt(session: string, draft: Draft): void;
  /** Subscribes to changes of the draft in other tabs. */
  follow(session: string, changed: (before: Draft, now: Draft) => void): () => void;
  /** Whether some composer shows the draft. */
  isOpen(session: string): boolean;
  /** Adds to a draft that this keeper has closed: to the composer that shows it now, else to the stored one. */
  add(session: string, content: { text?: string; paths: string[] }): void;
  caret(): number | undefined;
  placeCaret(at: number): void;
}

/** Inserts words at the caret, with spaces around them where needed. Returns the text and the caret after them. */
export function insertWords(text: string, words: string, at = text.length): { text: string; caret: number } {
  const before = text.slice(0, at);
  const after = text.slice(at);
  const start = before + (/\S$/.test(before) ? ' ' : '') + words + (/^\s/.test(after) ? '' : ' ');
  return { text: start + after, caret: start.length };
}

/** Keeps a composer's content as its conversation's draft, on the device and on the server. */
export function createComposerDraftKeeper(
  composer: ComposerText,
  files: Store<string[]>,
  deps: DraftDeps,
): ComposerDraftKeeper {
  let session = '';
  /** The session that was open last, once the keeper is closed. */
  let closedSession = '';
  /** The text that the keeper last saw or set. Any other text was typed. */
  let seen = '';
  /** The draft has changed since it was loaded, so it wins over the server's copy. */
  let changed = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const content = () => joinSharedFiles(composer.get(), files.get());
  const isEmpty = () => !composer.get().trim();

  const set = (words: string, paths: string[]) => {
    files.set(paths);
    seen = words;
    composer.set(words);
  };
  const save = (text = joinSharedFiles(finishedText(composer), files.get())) => {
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

  /** An upload may end after the user has left the conversation, or left it and come back. */
  const attach = (paths: string[]) =>
    closedSession ? deps.add(closedSession, { paths }) : change(composer.get(), mergeUnique(files.get(), paths));

  const putBack = (text: string) => {
    const unsent = splitSharedFiles(text);
    if (closedSession && deps.isOpen(closedSession)) {
      return deps.add(closedSession, { text: unsent.words, paths: unsent.files });
    }
    const newer = splitSharedFiles(closedSession ? deps.read(closedSession).text : content());
    const words = [unsent.words, newer.words].filter(Boolean).join('\n\n');
    const paths = mergeUnique(unsent.files, newer.files);
    if (!closedSession) return change(words, paths, true);
    deps.write(closedSession, joinSharedFiles(words, paths));
    deps.push(closedSession);
  };

  const show = (draft: Draft) => {
    const { words, files: paths } = splitSharedFiles(draft.text);
    set(words, paths);
  };
  /** Tabs that show the same text stay in sync; otherwise each would overwrite the other's draft. */
  const onOtherTabChange = (before: Draft, now: Draft) => {
    if (content().trim() === before.text.trim()) show(now);
  };
  const onTextChange = () => {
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
      closedSession = '';
      if (!next) return () => {};
      session = next;
      changed = false;
      const draft = deps.read(session);
      if (draft.text.trim()) show(draft);
      else set(composer.get(), []);
      const unsubscribeText = composer.subscribe(onTextChange);
      const unsubscribeTabs = deps.follow(session, onOtherTabChange);
      const pull = new AbortController();
      void askServer(pull.signal);
      return () => {
        pull.abort();
        unsubscribeText();
        unsubscribeTabs();
        push(true);
        closedSession = session;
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
    putBack,
    insert(text) {
      const { words, files: paths } = splitSharedFiles(text);
      if (paths.length) attach(paths);
      if (!words.trim()) return;
      const { text: next, caret } = insertWords(composer.get(), words, deps.caret());
      change(next, files.get());
      deps.placeCaret(caret);
    },
    take() {
      const text = content();
      if (text) change('', [], true);
      return text;
    },
    drop(text) {
      if (content().trim() === text.trim()) change('', []);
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
