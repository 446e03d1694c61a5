import type { ReactNode } from 'react';
import { canRetry } from '~/composer/attach/arrivals';
import { useThreadActions } from '~/conversation/actions/context';
import { isPhoneSession } from '~/core/model/ids';
import { withoutPendingFiles } from '~/core/model/sharedFiles';
import { useServerNow } from '~/core/net/routing/serverClock';
import { useServerRestart } from '~/core/sessions/reads/states';
import { isAccepted, type SendStep, stepOf } from '~/core/sessions/sends/echoes';
import type { PendingSend, Waiting } from '~/core/sessions/sends/sends';
import { formatItems, type TextKey, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useTicker } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { useRowItem } from './Messages';

const LazySlotWait = lazyPart(async () => (await import('~/sessions/runSlots')).SlotWait);

const State = ({ text, children }: { text: string; children?: ReactNode }) => (
  <p className="send-state" role="status">
    <span>{text}</span>
    {children}
  </p>
);

const reasons: Record<Exclude<Waiting, 'held' | 'busy'>, TextKey> = {
  quota: 'thread.heldQuota',
  queued: 'thread.queuedTurn',
  queuedPane: 'thread.queuedTurn',
};

/** Sends at once what the server keeps waiting. */
function SendNowKey({ onPress }: { onPress: () => void }) {
  const t = useTranslate();
  return (
    <Key look="quiet" busy={useStore(useThreadActions().isReleasing)} onClick={onPress}>
      {t('thread.sendNow')}
    </Key>
  );
}

/** The minutes until the server restarts, if it has given a time. */
function useRestartMinutes(session: string): number | undefined {
  const eta = useServerRestart(session)?.eta ?? 0;
  const left = eta - useServerNow(15, session);
  return left > 0 ? Math.max(1, Math.round(left / 60)) : undefined;
}

/** Says that the message waits for the server's restart. */
function RestartMark() {
  const t = useTranslate();
  const { session, releaseHeld } = useThreadActions();
  const min = useRestartMinutes(session);
  return (
    <State text={min ? t('thread.heldRestartEta', { min }) : t('thread.heldRestart')}>
      <SendNowKey onPress={releaseHeld} />
    </State>
  );
}

/** Why the server keeps a message, with the key that sends it at once. */
function WaitMark({ waiting }: { waiting: Waiting }) {
  const t = useTranslate();
  const { session, sendNow, runNowHeld } = useThreadActions();
  // The phone keeps a message only while it has no connection.
  const isPhoneRoom = isPhoneSession(session);
  if (waiting === 'held') return <RestartMark />;
  if (waiting === 'busy') return <LazySlotWait session={session} onRunNow={runNowHeld} />;
  return (
    <State text={t(isPhoneRoom ? 'thread.queuedOffline' : reasons[waiting])}>
      {waiting === 'queued' && !isPhoneRoom && <SendNowKey onPress={sendNow} />}
    </State>
  );
}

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
  const isKnown = useStore(useThreadActions().page.thread.view, ({ loaded, stale }) => loaded && !stale);
  const step = stepOf(send, useTicker(true, 15_000) / 1_000);
  // Until the server has told what is in the thread, nobody knows whether a message is missing there.
  if (step === 'takenBack' || (step === 'unknown' && send.state === 'sent' && !isKnown)) return null;
  if (step === 'waiting' && send.waitsFor?.length)
    return <State text={t('composer.sendingFile', { name: formatItems(send.waitsFor) })} />;
  if (step === 'waiting' || step === 'sending') return <State text={t('thread.sending')} />;
  if (step === 'accepted') return send.waiting ? <WaitMark waiting={send.waiting} /> : null;
  return <FailedMark send={send} step={step} />;
}

/** The state of a user's message until the agent has it: sending, waiting or failed. */
export function SendingMarks() {
  const { message, send } = useRowItem();
  if (send) return <SendMark send={send} />;
  if (message?.held === 'busy') return <WaitMark waiting="busy" />;
  return message?.held === 'restart' ? <WaitMark waiting="held" /> : null;
}
