import type { JoinWait } from '~/core/pairing/pair/waits';
import { hostOf } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { Key } from '~/shell/ui/Key';
import { PairingBar } from './PairingBar';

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
