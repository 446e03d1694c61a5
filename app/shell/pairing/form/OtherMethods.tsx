import { QrCode, Smartphone } from 'lucide-react';
import { canScanQr } from '~/core/native/files/capture';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { hostOf } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import type { PairFormProps } from './PairForm';

/** The servers that the user's account is signed in on elsewhere. */
function FromAccount({ servers, deps, onSignIn }: PairFormProps) {
  const t = useTranslate();
  return (
    <section className="pair-way" data-testid="from-account">
      <h2>{t('pairing.fromAccount')}</h2>
      {servers.map(({ id, api, name }) => (
        <Key key={id} data-testid="account-server" title={api} disabled={deps.state.busy} onClick={() => onSignIn(api)}>
          {name || hostOf(api)}
        </Key>
      ))}
      <p className="hint">{t('pairing.fromAccountHint')}</p>
    </section>
  );
}

/** The pairing methods that need no typing. */
export function OtherMethods(props: PairFormProps & { isMain: boolean }) {
  const { visit, deps, servers, isMain, onScan, onAskPhone, onSignIn } = props;
  const { busy } = deps.state;
  const t = useTranslate();
  const current = currentPairingInfo();
  if (visit.enrol) {
    return (
      <Key look="primary" data-testid="enrol-sign-in" disabled={busy} onClick={() => onSignIn(visit.enrol)}>
        {t('pairing.enrolSignIn', { server: hostOf(visit.enrol) })}
      </Key>
    );
  }
  return (
    <>
      {servers.length > 0 && <FromAccount {...props} />}
      {visit.adding && canScanQr() && (
        <Key data-testid="scan-qr" disabled={busy} onClick={onScan}>
          <QrCode size="1.2em" aria-hidden />
          {t('pairing.scanQr')}
        </Key>
      )}
      <div className="pair-way">
        <Key look={isMain ? 'primary' : 'plain'} data-testid="pair-from-phone" disabled={busy} onClick={onAskPhone}>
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
