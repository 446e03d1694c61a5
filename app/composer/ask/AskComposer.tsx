import type { Ref } from 'react';
import { AttachKey } from '~/composer/attach/AttachKey';
import { ClipRecorder } from '~/composer/attach/ClipRecorder';
import { canRecordClips } from '~/composer/attach/clipFormat';
import { useAttachStatus, useFilesReady } from '~/composer/attach/incoming';
import { ComposerTextBox } from '~/composer/box/ComposerTextBox';
import { ComposerFrame } from '~/composer/chrome/ComposerFrame';
import { SendHint } from '~/composer/chrome/SendHint';
import { chipsFromPaths, FileChipList } from '~/files/chips/FileChipList';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Note } from '~/shell/ui/Note';
import type { AskDraft } from './useAskDraft';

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
