import { Link } from 'react-router';
import { listPairings, type PairedServer, pairingLabel, serverKey } from '~/core/pairing/pairings';
import { refused } from '~/core/pairing/refusal';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { PlainPage } from './PlainPage';

/** Stands in for a screen whose server no longer accepts this device. */
export function RefusedPage({ pairing }: { pairing: PairedServer }) {
  const t = useTranslate();
  const isCurrent = listPairings().some((other) => other.current && serverKey(other) === serverKey(pairing));
  // The same address, so that the new pairing replaces the old one.
  const query = new URLSearchParams({ server: pairing.server.base, ...(!isCurrent && { add: '1' }) });
  return (
    <PlainPage>
      <p role="alert">{t('profile.refused', { server: pairingLabel(pairing) })}</p>
      <KeyRow>
        <Key onClick={() => refused.set([])}>{t('common.retry')}</Key>
        <Link className="key primary" to={`/pairing?${query}`}>
          {t('settings.pairAgain')}
        </Link>
      </KeyRow>
    </PlainPage>
  );
}
