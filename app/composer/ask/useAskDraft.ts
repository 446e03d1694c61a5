import { useEffect, useState } from 'react';
import { clearDraftAfterSend, readDraft, writeDraft } from '~/core/sessions/drafts/drafts';
import { addToDraft, type DraftTarget, registerDraftTarget } from '~/core/share/draftTargets';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { mergeUnique } from '~/lib/data/lists';
import { createStore, useStore } from '~/lib/store';

/** The text and files of an ask composer. Every change is stored on the device at once. */
export interface AskDraft {
  text: string;
  files: string[];
  change(text: string): void;
  /** Adds dictated words on a new line. */
  add(words: string): void;
  attach(paths: string[]): void;
  detach(path: string): void;
  /** The text to send, with a line for each file. */
  message(): string;
  /** Empties the draft once `message` has been sent. A file whose upload ended meanwhile stays. */
  sent(sentText: string): void;
}

/** An upload or dictation that ends late goes to the draft that it was started for, wherever that is by then. */
function openDraft(key: string) {
  const content = createStore(splitSharedFiles(readDraft(key).text));
  const update = (change: { words: string } | { files: string[] }) => {
    const next = { ...content.get(), ...change };
    content.set(next);
    writeDraft(key, joinSharedFiles(next.words, next.files));
  };
  const target: DraftTarget = {
    add: (heard) => update({ words: [content.get().words.trimEnd(), heard].filter(Boolean).join('\n') }),
    attach: (paths) => update({ files: mergeUnique(content.get().files, paths) }),
  };
  const operations: Omit<AskDraft, 'text' | 'files'> = {
    change: (words) => update({ words }),
    add: (text) => addToDraft(key, { text }),
    attach: (paths) => addToDraft(key, { paths }),
    detach: (path) => update({ files: content.get().files.filter((attached) => attached !== path) }),
    message: () => joinSharedFiles(content.get().words.trim(), content.get().files),
    sent(sentText) {
      const sentFiles = splitSharedFiles(sentText).files;
      const files = content.get().files.filter((path) => !sentFiles.includes(path));
      clearDraftAfterSend(key, sentText);
      content.set({ words: '', files: [] });
      if (files.length) update({ files });
    },
  };
  return { key, content, target, operations };
}

/** The draft stored under a key: one per note, document or item. It loads again when the key changes. */
export function useAskDraft(key: string): AskDraft {
  const [opened, setOpened] = useState(() => openDraft(key));
  if (opened.key !== key) setOpened(openDraft(key));
  useEffect(() => registerDraftTarget(opened.key, opened.target), [opened]);
  const { words, files } = useStore(opened.content);
  return { text: words, files, ...opened.operations };
}
