/*
 * Draws the box for to-dos and notes. Words and kind both live in the draft under one key, so
 * typing, dictation and a refused send all change the same place, and the component draws what it
 * finds there. A press of the send key or the shortcut goes through the dictation wait first and
 * then to the sender, which works through its queue and reports back an outcome to show above the
 * box.
 */
import { AutoGrow } from '~/composer/box/AutoGrow';
import { typeInto, useHasText } from '~/composer/composerText';
import { UndoToasts } from '~/composer/tools/UndoToasts';
import { useComposer } from '~/composer/useComposer';
import { useDictatedSend } from '~/composer/useDictatedSend';
import { WaitingWords } from '~/conversation/rows/ReplyStrip';
import { useBoxTarget } from '~/core/sessions/drafts/box';
import { pendingSends } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { isTakenByInputMethod, preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Pill } from '~/shell/ui/Pill';
import { addHeardCapture, type CaptureKind, chooseKind, draftKey } from './captureDraft';
import { useCapture } from './useCapture';
import './capture.css';

const maxRows = 6;

/**
 * The pills follow the order of these keys, so the to-do stands first. The labels and placeholders
 * are message keys for the translator.
 */
const kinds = {
  todo: { label: 'org.kindTodo', placeholder: 'org.captureTodoPlaceholder' },
  note: { label: 'org.kindNote', placeholder: 'org.captureNotePlaceholder' },
} as const;

/** Takes to-dos and notes for the inbox, typed or dictated. */
export function CaptureBox({ onCaptured }: { onCaptured: () => void }) {
  const t = useTranslate();
  const { text: words } = useComposer(draftKey);
  const text = useStore(words);
  // The kind has no state of its own. A draft without a target counts as a to-do, so clearing the
  // target is enough to choose that kind, and a refused note can bring its kind back with its
  // words.
  const kind: CaptureKind = useBoxTarget(draftKey)?.action === 'note' ? 'note' : 'todo';
  const { outcome, send } = useCapture(onCaptured);
  // While dictated words are still being written down, a press waits for them: "Buy rope " leaves
  // as "Buy rope tar" once "tar" has been heard.
  const sendKey = useDictatedSend(words, () => void send(kind));
  // True while one or more captures are on their way. An error goes before this in the note below,
  // so a refusal can be read although later captures are still being sent.
  const isSending = useStore(pendingSends(draftKey), (sends) => sends.some(({ state }) => state === 'sending'));
  return (
    <div className="capture">
      <UndoToasts draftKey={draftKey} />
      <div className="capture-waiting">
        <WaitingWords draftKey={draftKey} />
      </div>
      <ActionNote of={isSending && !outcome.error ? { note: t('thread.sendingAnswer') } : outcome} />
      <div className="capture-form">
        <AutoGrow
          value={text}
          maxRows={maxRows}
          placeholder={t(kinds[kind].placeholder)}
          aria-label={t('org.capture')}
          enterKeyHint="enter"
          onChange={({ target }) => typeInto(words, target.value, target.selectionEnd)}
          onKeyDown={(event) => {
            // Enter alone falls through and makes a new line. An Enter that an input method takes
            // for itself must not send half-composed words, even with Ctrl or Cmd held.
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isTakenByInputMethod(event)) return;
            event.preventDefault();
            sendKey.press();
          }}
        />
        <div className="capture-keys">
          {/* biome-ignore lint/a11y/useSemanticElements: no form, so no fieldset */}
          <div className="pills" role="group" aria-label={t('org.captureKind')}>
            {(Object.keys(kinds) as CaptureKind[]).map((one) => (
              <Pill
                key={one}
                on={one === kind}
                waits={sendKey.waits}
                onPointerDownCapture={preventWhileKeyboardUp}
                onClick={() => chooseKind(one)}
              >
                {t(kinds[one].label)}
              </Pill>
            ))}
          </div>
          <DictateButton
            asKey
            keepMarks
            prompt={t('org.capture')}
            onHeard={(heard) => addHeardCapture(heard, kind)}
            onListening={sendKey.onListening}
          />
          <SendButton
            label={t('org.capture')}
            busy={sendKey.waits}
            disabled={!useHasText(words)}
            onPointerDownCapture={preventWhileKeyboardUp}
            onClick={sendKey.press}
          />
        </div>
      </div>
    </div>
  );
}
