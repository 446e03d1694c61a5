import type { ReactNode } from 'react';
import { useAnswerContext } from '~/conversation/AnswerContext';
import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import type { PendingSend, Waiting } from '~/core/thread/sends';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

const State = ({ text, children }: { text: string; children?: ReactNode }) => (
  <p className="send-state" role="status">
    <span>{text}</span>
    {children}
  </p>
);

const reasons: Record<Waiting, TextKey> = {
  held: 'thread.heldRestart',
  quota: 'thread.heldQuota',
  busy: 'thread.heldBusy',
  queued: 'thread.queuedTurn',
  queuedPane: 'thread.queuedTurn',
};

/** Why the server keeps a message, with the key that sends it at once. */
function WaitMark({ waiting }: { waiting: Waiting }) {
  const t = useTranslate();
  const { sendNow, releaseHeld, runNowHeld } = useAnswerContext();
  const key = (label: TextKey, run: (() => void) | undefined, testId?: string) =>
    run && (
      <Key look="quiet" data-testid={testId} onClick={run}>
        {t(label)}
      </Key>
    );
  return (
    <State text={t(reasons[waiting])}>
      {waiting === 'held' && key('thread.sendNow', releaseHeld)}
      {waiting === 'busy' && key('thread.runNow', runNowHeld, 'run-now')}
      {waiting === 'queued' && key('thread.sendNow', sendNow)}
    </State>
  );
}

function FailedMark({ send }: { send: PendingSend }) {
  const t = useTranslate();
  const { retry, discard } = useAnswerContext();
  const failed = send.state === 'failed';
  return (
    <div className="send-state failed" role="alert">
      <span>{send.error || t('thread.notSent')}</span>
      {failed && retry && <Key onClick={() => retry(send.id)}>{t('common.retry')}</Key>}
      {discard && (
        <Key look="quiet" onClick={() => discard(send.id)}>
          {t(failed ? 'thread.discard' : 'thread.ok')}
        </Key>
      )}
    </div>
  );
}

/** How far a message of the user has come, as long as the agent does not have it. */
export function SendingMarks() {
  const t = useTranslate();
  const { optimistic, send, held } = useMessageCustom();
  if (!optimistic) {
    if (held === 'busy') return <WaitMark waiting="busy" />;
    return held === 'restart' ? <WaitMark waiting="held" /> : null;
  }
  if (!send) return null;
  if (send.state === 'sending') return <State text={t('thread.sending')} />;
  if (send.state === 'sent') return send.waiting ? <WaitMark waiting={send.waiting} /> : null;
  return <FailedMark send={send} />;
}
