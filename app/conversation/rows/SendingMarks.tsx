import { useEffect, useEffectEvent, useState } from 'react';
import { canRetry } from '~/composer/attach/arrivals';
import { useThreadActions } from '~/conversation/actions/context';
import { LazyWaitMark } from '~/conversation/lazyParts';
import { withoutPendingFiles } from '~/core/model/sharedFiles';
import { isAccepted, type SendStep, stepOf } from '~/core/sessions/sends/echoes';
import type { PendingSend } from '~/core/sessions/sends/sends';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { onPageFollowed } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { useRowItem } from './Messages';
import { SendState } from './SendState';

function FailedMark({ send, step }: { send: PendingSend; step: SendStep }) {
  const t = useTranslate();
  const actions = useThreadActions();
  const { inRoom } = useRowItem();
  const hasFiles = canRetry(send);
  // People have what their server has accepted, though their network may have changed the words. And nothing is left of a
  // message that was only a lost file.
  const isWorthIt =
    step !== 'untaken' && !(inRoom && isAccepted(send)) && (hasFiles || withoutPendingFiles(send.text) !== '');
  return (
    <div className="send-state failed" role="alert">
      <span>{send.error || t(step === 'unknown' ? 'thread.maybeSent' : 'thread.notSent')}</span>
      {isWorthIt && (
        <Key onClick={() => actions.retry(send.id)}>{t(hasFiles ? 'common.retry' : 'composer.check.edit')}</Key>
      )}
      <Key look="quiet" onClick={() => actions.discard(send.id)}>
        {t(step === 'untaken' ? 'thread.ok' : 'thread.discard')}
      </Key>
    </div>
  );
}

function SendMark({ send }: { send: PendingSend }) {
  const t = useTranslate();
  const { view } = useThreadActions().page.thread;
  const step = stepOf(send, useTicker(true, 15_000) / 1_000);
  /** When the thread was last told before the page was hidden with the message on its way; 0 if it has not been. */
  const [toldBefore, setToldBefore] = useState(0);
  const noteHidden = useEffectEvent(() => step === 'unknown' || setToldBefore(view.get().workingAt));
  useEffect(() => onPageFollowed((followed) => followed || noteHidden()), []);
  const isKnown = useStore(view, ({ missing, workingAt }) => missing || workingAt !== toldBefore);
  // Until the server has told what is in the thread by now, nobody knows whether a message is missing there.
  if (step === 'takenBack' || (step === 'unknown' && send.state === 'sent' && !isKnown)) return null;
  if (step === 'waiting' && send.waitsFor?.length)
    return <SendState text={t('composer.sendingFile', { name: formatItems(send.waitsFor) })} />;
  if (step === 'waiting' || step === 'sending') return <SendState text={t('thread.sending')} />;
  if (step === 'accepted') return send.waiting ? <LazyWaitMark waiting={send.waiting} /> : null;
  return <FailedMark send={send} step={step} />;
}

/** The state of a user's message until the agent has it: sending, waiting or failed. */
export function SendingMarks() {
  const { message, send } = useRowItem();
  if (send) return <SendMark send={send} />;
  if (message?.held === 'busy') return <LazyWaitMark waiting="busy" />;
  return message?.held === 'restart' ? <LazyWaitMark waiting="held" /> : null;
}
