import { Plus } from 'lucide-react';
import { useState } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { useHasText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import type { Sending } from '~/conversation/context/useSending';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { SendButton } from '~/shell/controls/SendButton';
import { keepFocus, preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { pageSelector } from '~/shell/pageSelectors';
import { Tip } from '~/shell/tips/Tip';
import './sendKey.css';

/** Sends the text and the files, or the files alone. */
function SendOrFilesKey({ title }: { title?: string }) {
  const t = useTranslate();
  const { composer, options, sendKey } = useThreadRuntime();
  const hasText = useHasText(composer.text);
  const hasFiles = useStore(composer.files, (files) => files.length > 0);
  return (
    <SendButton
      label={t('thread.send')}
      title={title ?? t('thread.send')}
      busy={sendKey.waits}
      disabled={options.disabled || !(hasText || hasFiles || options.sendEmpty)}
      onClick={(event) => {
        sendKey.press();
        // A pointer has left the focus in the box.
        if (event.detail === 0) focusComposer();
      }}
    />
  );
}

const sendKey = (tip: HTMLElement) => tip.closest(pageSelector.footer)?.querySelector('.send-wrap');

/** Explains that the send key can be held. It takes a row above the composer, where it covers no key. */
export function HoldTip({ tip }: { tip: Sending['holdTip'] }) {
  const t = useTranslate();
  return (
    tip.shown && (
      <Tip
        name="hold-tip"
        role="status"
        closeLabel={t('composer.holdTipClose')}
        aim={sendKey}
        onClose={tip.hide}
        onNever={tip.never}
      >
        {t('composer.holdTip')}
      </Tip>
    )
  );
}

interface SendKeyProps extends Pick<Sending, 'openNewChat'> {
  /** Called when the key has been held. */
  onHold: () => void;
}

/**
 * The send key. It leaves the on-screen keyboard up. Where a new chat can be opened, holding the key opens one with the
 * words in the box.
 */
export function SendKey({ onHold, openNewChat }: SendKeyProps) {
  const t = useTranslate();
  const { newChatTo } = useThreadRuntime().options;
  const [holding, setHolding] = useState(false);
  const open = () => {
    onHold();
    openNewChat();
  };
  const hold = useLongPress(newChatTo ? open : undefined, { vibrationMs: 20, onHolding: setHolding });
  const title = newChatTo && t('composer.holdForNewChat');
  return (
    <div
      {...hold}
      className={classNames('send-wrap', newChatTo && 'new-ok', holding && 'holding')}
      title={title}
      // The next words go into the box, too, also after a second tap, when there is nothing to send.
      onPointerDownCapture={preventWhileKeyboardUp}
      onMouseDownCapture={keepFocus}
    >
      <SendOrFilesKey title={title} />
      {newChatTo && <Plus className="send-plus" aria-hidden="true" />}
    </div>
  );
}
