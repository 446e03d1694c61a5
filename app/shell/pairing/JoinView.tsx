/*
 * Waits for an administrator's decision on a sign-in and shows a waiting page meanwhile. The hook
 * polls as long as the state holds a join and turns what it hears into updates: a device goes
 * through afterPairing, while a final status or an error becomes joinOver. The view polls nothing
 * itself; its cancel key just calls onGiveUp.
 */
import { errorText } from '~/core/model/apiError';
import { clearJoinPending, type JoinWait, type WaitOutcome, waitForJoin } from '~/core/pairing/pair/waits';
import { hostOf } from '~/core/servers/serverBase';
import { type TextKey, translate, useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { Mark } from '~/shell/brand';
import { Key } from '~/shell/ui/Key';
import { afterPairing } from './outcome';
import { PairingBar } from './PairingBar';
import type { PairingDeps } from './pairingState';

const pollMs = 5_000;

/**
 * Statuses that end the wait. One without an entry here, such as pending, sends no update, so the
 * polling goes on.
 */
const endings: Partial<Record<WaitOutcome['status'], TextKey>> = {
  denied: 'pairing.joinDenied',
  lapsed: 'pairing.joinLapsed',
  unknown: 'pairing.joinUnknown',
};

/** Polls until an administrator approves or denies a sign-in. Returns a function that cancels the wait. */
export function useJoinRequest({ state: { join }, update, demo }: PairingDeps) {
  async function ask() {
    if (!join) return;
    try {
      const outcome = await waitForJoin(join);
      if ('device' in outcome) return update(await afterPairing(outcome.device, demo));
      const ending = endings[outcome.status];
      if (ending) update({ type: 'joinOver', join, why: translate(ending) });
    } catch (failure) {
      update({ type: 'joinOver', join, why: errorText(failure) });
    }
  }
  // The restart key is the join's id, not the object, so a new object for the same request doesn't
  // count as another join.
  usePoller(ask, () => pollMs, { enabled: join !== null, restart: [join?.id], whileHidden: true });

  return () => {
    void clearJoinPending();
    // The empty why sets a cancel apart from the endings above, which bring a text.
    if (join) update({ type: 'joinOver', join, why: '' });
  };
}

interface JoinViewProps {
  join: JoinWait;
  firstRun: boolean;
  onGiveUp: () => void;
}

/** Shown while a sign-in waits for an administrator's approval. */
export function JoinView({ join, firstRun, onGiveUp }: JoinViewProps) {
  const t = useTranslate();
  return (
    <>
      <PairingBar title={t('pairing.joinTitle')} back={firstRun ? undefined : '/settings'} />
      <main className="settings pair-wait" data-testid="join-waiting">
        <Mark size={72} />
        <p>{t('pairing.joinAsked', { server: hostOf(join.base) })}</p>
        <p className="hint" role="status">
          <span className="spinner" aria-hidden />
          {t('pairing.joinWaiting')}
        </p>
        <Key data-testid="join-cancel" onClick={onGiveUp}>
          {t('pairing.joinCancel')}
        </Key>
      </main>
    </>
  );
}
