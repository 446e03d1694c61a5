import { useThreadActions } from '~/conversation/actions/context';
import { isPhoneSession } from '~/core/model/ids';
import { useServerNow } from '~/core/net/routing/serverClock';
import { useServerRestart } from '~/core/sessions/reads/states';
import type { Waiting } from '~/core/sessions/sends/sends';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { SendState } from './SendState';

const LazySlotWait = lazyPart(async () => (await import('~/sessions/runSlots')).SlotWait);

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
    <SendState text={min ? t('thread.heldRestartEta', { min }) : t('thread.heldRestart')}>
      <SendNowKey onPress={releaseHeld} />
    </SendState>
  );
}

/** Why the server keeps a message, with the key that sends it at once. */
export function WaitMark({ waiting }: { waiting: Waiting }) {
  const t = useTranslate();
  const { session, sendNow, runNowHeld } = useThreadActions();
  // The phone keeps a message only while it has no connection.
  const isPhoneRoom = isPhoneSession(session);
  if (waiting === 'held') return <RestartMark />;
  if (waiting === 'busy') return <LazySlotWait session={session} onRunNow={runNowHeld} />;
  return (
    <SendState text={t(isPhoneRoom ? 'thread.queuedOffline' : reasons[waiting])}>
      {waiting === 'queued' && !isPhoneRoom && <SendNowKey onPress={sendNow} />}
    </SendState>
  );
}
