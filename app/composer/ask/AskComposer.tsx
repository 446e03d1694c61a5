import type { Ref } from 'react';
import { AttachKey } from '~/composer/attach/AttachKey';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/ClipRecording';
import { useAttachStatus, useFilesReady } from '~/composer/attach/incoming';
import { ComposerFrame, ComposerTextBox, SendHint } from '~/composer/box/ComposerFrame';
import { useComposer } from '~/composer/useComposer';
import { boxText, writeBox } from '~/core/thread/sends';
import { joinSharedFiles, splitSharedFiles } from '~/core/thread/sharedFiles';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { useStore } from '~/lib/store';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Note } from '~/shell/ui/Note';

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

interface AskComposerProps {
  /** From `useAskDraft`. */
  draft: AskDraft;
  /** A message is on its way. */
  busy: boolean;
  placeholder: string;
  /** The box's accessible name; the placeholder when absent. */
  label?: string;
  sendLabel: string;
  inputRef?: Ref<HTMLTextAreaElement>;
  /** The server that will get the message, and so its files; the current one when absent. */
  server?: string | null;
  /** The caller sends `draft.message()` and then calls `draft.sent`. */
  onSend: () => void;
}

/** A compact composer for asking an agent about what a screen shows. */
export function AskComposer(props: AskComposerProps) {
  const { draft, busy, placeholder, label, sendLabel, inputRef, server = null, onSend } = props;
  const isEmpty = draft.text.trim() === '' && draft.files.length === 0;
  const [status, onStatus] = useAttachStatus(draft.key);
  const { isWaiting, filesReady } = useFilesReady(draft.key);
  const send = async () => {
    if (!busy && !isEmpty && (await filesReady())) onSend();
  };

  const target = { draftKey: draft.key, onFiles: draft.attach, onStatus, server };
  return (
    <>
      <ComposerFrame className="ask-composer" data-testid="ask-composer">
        <FileChipList
          chips={chipsFromPaths(draft.files)}
          className="in-composer"
          server={server}
          onRemove={busy ? undefined : draft.detach}
        />
        <div className="composer-entry">
          <ComposerTextBox
            ref={inputRef}
            value={draft.text}
            placeholder={placeholder}
            aria-label={label ?? placeholder}
            enterKeyHint="enter"
            readOnly={busy}
            onChange={draft.change}
            onSend={send}
          />
        </div>
        <div className="composer-row">
          <div className="composer-tools">
            <AttachKey {...target} />
            {canRecordClips() && <ClipRecorder {...target} />}
          </div>
          <DictateButton asKey keepMarks testId="ask-mic" prompt={placeholder} waits={busy} onHeard={draft.add} />
          <SendButton
            label={sendLabel}
            busy={isWaiting}
            disabled={isEmpty}
            waits={busy}
            onPointerDownCapture={preventWhileKeyboardUp}
            onClick={send}
          />
        </div>
      </ComposerFrame>
      {status && <Note failed={status.failed}>{status.text}</Note>}
      <SendHint />
    </>
  );
}
