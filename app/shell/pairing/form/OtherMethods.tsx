import { QrCode, Smartphone } from 'lucide-react';
import { Link } from 'react-router';
import { canScanQr } from '~/core/native/files/capture';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { hostOf } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { LinkedSignIn } from './LinkedSignIn';
import type { PairFormProps } from './PairForm';

/** The servers that the user's account is signed in on elsewhere, as a server that is already paired says. */
function FromAccount({ servers }: PairFormProps) {
  const t = useTranslate();
  return (
    <section className="pair-way" data-testid="from-account">
      <h2>{t('pairing.fromAccount')}</h2>
      {servers.map(({ id, api, name }) => (
        <Link
          key={id}
          className="key"
          data-testid="account-server"
          title={api}
          to={`/pairing?enrol=${encodeURIComponent(api)}`}
        >
          {name || hostOf(api)}
        </Link>
      ))}
      <p className="hint">{t('pairing.fromAccountHint')}</p>
    </section>
  );
}

/** The pairing methods that need no typing. */
export function OtherMethods(props: PairFormProps & { isMain: boolean }) {
  const { visit, deps, servers, isMain, onScan, onAskPhone } = props;
  const { busy } = deps.state;
  const t = useTranslate();
  const current = currentPairingInfo();
  if (visit.enrol) return <LinkedSignIn {...props} />;
  return (
    <>
      {visit.signInTo && <LinkedSignIn {...props} />}
      {servers.length > 0 && <FromAccount {...props} />}
      {visit.adding && canScanQr() && (
        <Key data-testid="scan-qr" waits={busy} onClick={onScan}>
          <QrCode size="1.2em" aria-hidden />
          {t('pairing.scanQr')}
        </Key>
      )}
      <div className="pair-way">
        <Key look={isMain ? 'primary' : 'plain'} data-testid="pair-from-phone" waits={busy} onClick={onAskPhone}>
          <Smartphone size="1.2em" aria-hidden />
          {t('pairAsk.start')}
        </Key>
        <p className="hint">{t('pairAsk.startHint')}</p>
      </div>
      {current && !visit.adding && (
        <Note testId="already-paired">
          {current.server.name
            ? t('pairing.alreadyPairedWith', { server: current.server.name })
            : t('pairing.alreadyPaired')}
        </Note>
      )}
    </>
  );
}
