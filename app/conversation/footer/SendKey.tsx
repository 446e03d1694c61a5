import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { ChipTip } from '~/conversation/suggestions/ChipTip';
import type { Sending } from '~/conversation/thread/send/useSending';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { SendOrFilesKey } from './SendOrFilesKey';
import './sendKey.css';

const theKey = (tip: HTMLElement) => tip.parentElement;
const isInTip = (target: Element) => target.closest('.chip-tip') !== null;

/** The send key. Where a new chat can be opened, holding the key opens one with the words in the box. */
export function SendKey({ holdTip, openNewChat }: Pick<Sending, 'holdTip' | 'openNewChat'>) {
  const t = useTranslate();
  const { newChatTo } = useThreadRuntime().options;
  const [holding, setHolding] = useState(false);
  const open = () => {
    holdTip.never();
    openNewChat();
  };
  const hold = useLongPress(newChatTo ? open : undefined, { vibrationMs: 20, ignores: isInTip, onHolding: setHolding });
  const title = newChatTo && t('composer.holdForNewChat');
  return (
    <div className={classNames('send-wrap', newChatTo && 'new-ok', holding && 'holding')} title={title} {...hold}>
      <SendOrFilesKey title={title} />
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
