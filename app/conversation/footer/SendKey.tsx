import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useHasText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { ChipTip } from '~/conversation/suggestions/ChipTip';
import type { Sending } from '~/conversation/thread/send/useSending';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';
import './sendKey.css';

const theKey = (tip: HTMLElement) => tip.parentElement;
const isInTip = (target: Element) => target.closest('.chip-tip') !== null;

/** Sends the text and the files, or the files alone. It leaves the on-screen keyboard up. */
function SendOrFilesKey({ title, busy }: { title?: string; busy: boolean }) {
  const t = useTranslate();
  const { composer, options, send } = useThreadRuntime();
  const hasText = useHasText(composer.text);
  const hasFiles = useStore(composer.files, (files) => files.length > 0);
  return (
    <SendButton
      label={t('thread.send')}
      title={title ?? t('thread.send')}
      busy={busy}
      disabled={options.disabled || !(hasText || hasFiles || options.sendEmpty)}
      onPointerDown={preventWhileKeyboardUp}
      onClick={() => send()}
    />
  );
}

/** The send key. Where a new chat can be opened, holding the key opens one with the words in the box. */
export function SendKey({ holdTip, openNewChat, isWaiting }: Pick<Sending, 'holdTip' | 'openNewChat' | 'isWaiting'>) {
  const t = useTranslate();
  const { newChatTo } = useThreadRuntime().options;
  const [holding, setHolding] = useState(false);
  const open = () => {
    holdTip.never();
    void openNewChat();
  };
  const hold = useLongPress(newChatTo ? open : undefined, { vibrationMs: 20, ignores: isInTip, onHolding: setHolding });
  const title = newChatTo && t('composer.holdForNewChat');
  return (
    <div className={classNames('send-wrap', newChatTo && 'new-ok', holding && 'holding')} title={title} {...hold}>
      <SendOrFilesKey title={title} busy={isWaiting} />
      {newChatTo && <Plus className="send-plus" aria-hidden="true" />}
      {holdTip.shown && (
        <ChipTip
          testId="hold-tip"
          role="status"
          words={t('composer.holdTip')}
          closeLabel={t('composer.holdTipClose')}
          aim={theKey}
          onClose={holdTip.hide}
          onNever={holdTip.never}
        />
      )}
    </div>
  );
}
