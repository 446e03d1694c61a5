import { Link } from 'react-router';
import { askAgain } from '~/core/pairing/checkRefusal';
import {
  listPairings,
  type PairedServer,
  pairingLabel,
  pairingsInUse,
  serverKey,
  switchPairing,
} from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { PlainPage } from './PlainPage';

/** Stands in for a screen whose server doesn't accept this device. It goes as soon as the server does. */
export function RefusedPage({ pairing }: { pairing: PairedServer }) {
  const t = useTranslate();
  const isCurrent = listPairings().some((other) => other.current && serverKey(other) === serverKey(pairing));
  const others = pairingsInUse().filter((other) => !other.current);
  const { running, busy, error, run, setError } = useAction();
  const server = pairingLabel(pairing);
  const retry = async () => {
    if (await run('retry', askAgain)) setError(t('profile.stillRefused', { server }));
  };
  // The same address, so that the new pairing replaces the old one.
  const query = new URLSearchParams({ server: pairing.server.base, ...(!isCurrent && { add: '1' }) });
  return (
    <PlainPage>
      <p role="alert">{t('profile.refused', { server })}</p>
      <KeyRow>
        <Key look="primary" busy={running === 'retry'} waits={busy} onClick={retry}>
          {t('common.retry')}
        </Key>
        <Link className="key" to={`/pairing?${query}`}>
          {t('settings.pairAgain')}
        </Link>
        {isCurrent &&
          others.map((other) => (
            <Key
              key={other.key}
              busy={running === other.key}
              waits={busy}
              onClick={() => run(other.key, () => switchPairing(other.key))}
            >
              {t('profile.useOther', { server: pairingLabel(other) })}
            </Key>
          ))}
      </KeyRow>
      {error && <Note failed>{error.message}</Note>}
    </PlainPage>
  );
}
