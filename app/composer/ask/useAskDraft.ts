import { useComposer } from '~/composer/useComposer';
import { boxText, writeBox } from '~/core/thread/sends';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { useStore } from '~/lib/store';

/** The text and files of an ask composer. Every change is stored on the device at once. */
export interface AskDraft {
  key: string;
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

/** The draft stored under a key: one per note, document or item. */
export function useAskDraft(key: string): AskDraft {
  const { text, files, handle } = useComposer(key);
  return {
    key,
    text: useStore(text),
    files: useStore(files),
    change: text.set,
    add(heard) {
      const { words, files: attached } = splitSharedFiles(boxText(key));
      writeBox(key, joinSharedFiles([words.trimEnd(), heard].filter(Boolean).join('\n'), attached));
    },
    attach: handle.attach,
    detach: handle.detach,
    message: () => joinSharedFiles(text.get().trim(), files.get()),
    sent(message) {
      const sent = splitSharedFiles(message);
      const { words, files: attached } = splitSharedFiles(boxText(key));
      // What was typed or attached since then stays.
      const wordsLeft = words.trim() === sent.words.trim() ? '' : words;
      const filesLeft = attached.filter((path) => !sent.files.includes(path));
      writeBox(key, joinSharedFiles(wordsLeft, filesLeft));
    },
  };
}
