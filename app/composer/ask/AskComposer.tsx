import type { Ref } from 'react';
import { AttachKey } from '~/composer/attach/AttachKey';
import { useBoxWaits } from '~/composer/attach/arrivals';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/ClipRecording';
import { keepDictatedOpen } from '~/composer/box/boxFocus';
import { ComposerFrame, ComposerTextBox, SendHint } from '~/composer/box/ComposerFrame';
import { type ComposerText, typeInto, useHasText } from '~/composer/composerText';
import { UndoToasts } from '~/composer/tools/UndoToasts';
import { useComposer } from '~/composer/useComposer';
import { useDictatedSend } from '~/composer/useDictatedSend';
import { joinSharedFiles, splitSharedFiles } from '~/core/model/sharedFiles';
import { boxOf } from '~/core/sessions/drafts/box';
import { pendingSends } from '~/core/sessions/sends/sends';
import { FileChipList } from '~/files/chips/FileChipList';
import { chipsFromPaths } from '~/files/chips/fileChip';
import { useStore } from '~/lib/store';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';

/** The text and files of an ask composer. Every change is stored on the device at once. */
export interface AskDraft {
  key: string;
  box: ComposerText;
  text: string;
  files: string[];
  /** `sendAside` has taken them out of the box. They show until the server has them. */
  isSending: boolean;
  /** It is sent as soon as its files are there, wherever the user is by then. */
  isWaiting: boolean;
  /** Adds dictated words on a new line. */
  add(words: string): void;
  detach(path: string): void;
  /** The text to send, with a line for each file. */
  message(): string;
  /** Empties the draft once `message` has been sent. A file whose upload ended meanwhile stays. */
  sent(sentText: string): void;
}

/** The draft stored under a key: one per note, document or item. */
export function useAskDraft(key: string): AskDraft {
  const { text, files, handle } = useComposer(key);
  const box = boxOf(key);
  const held = { words: useStore(text), files: useStore(files) };
  const sending = useStore(pendingSends(key), (sends) => sends.find(({ state }) => state === 'sending')?.text);
  const shown = sending === undefined ? held : splitSharedFiles(sending);
  return {
    key,
    box: text,
    text: shown.words,
    files: shown.files,
    isSending: sending !== undefined,
    isWaiting: useBoxWaits(key),
    add(heard) {
      box.write([box.content().words.trimEnd(), heard].filter(Boolean).join('\n'));
    },
    detach: handle.detach,
    message() {
      const content = box.content();
      return joinSharedFiles(content.words.trim(), content.files);
    },
    sent(message) {
      const sent = splitSharedFiles(message);
      const { words, files: attached } = box.content();
      // What was typed or attached since then stays.
      box.write(
        words.trim() === sent.words.trim() ? '' : words,
        attached.filter((path) => !sent.files.includes(path)),
      );
    },
  };
}

interface AskComposerProps {
  /** From `useAskDraft`. */
  draft: AskDraft;
  placeholder: string;
  sendLabel: string;
  inputRef?: Ref<HTMLTextAreaElement>;
  /** The server that will get the message, and so its files. */
  server: string;
  /** The caller waits for `boxReady(draft.key)` and takes `draft.message()` out of the box with `sendAside`. */
  onSend: () => void;
}

/** A compact composer for asking an agent about what a screen shows. */
export function AskComposer(props: AskComposerProps) {
  const { draft, placeholder, sendLabel, inputRef, server, onSend } = props;
  const busy = draft.isSending;
  const isEmpty = !useHasText(draft.box) && draft.files.length === 0 && !busy;
  const sendKey = useDictatedSend(draft.box, () => {
    if (!busy && draft.message()) onSend();
  });

  const addHeard = (words: string) => {
    draft.add(words);
    keepDictatedOpen();
  };

  const target = { draftKey: draft.key, server };
  return (
    <>
      <UndoToasts draftKey={draft.key} />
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
            aria-label={placeholder}
            enterKeyHint="enter"
            readOnly={busy}
            onChange={(typed, caret) => typeInto(draft.box, typed, caret)}
            onSend={sendKey.press}
          />
        </div>
        <div className="composer-row">
          <div className="composer-tools">
            <AttachKey {...target} />
            {canRecordClips() && <ClipRecorder {...target} />}
          </div>
          <DictateButton
            asKey
            keepMarks
            testId="ask-mic"
            prompt={placeholder}
            waits={busy}
            onHeard={addHeard}
            onListening={sendKey.onListening}
          />
          <SendButton
            label={sendLabel}
            busy={draft.isWaiting || sendKey.waits}
            disabled={isEmpty}
            waits={busy}
            onPointerDownCapture={preventWhileKeyboardUp}
            onClick={sendKey.press}
          />
        </div>
      </ComposerFrame>
      <SendHint />
    </>
  );
}
