/*
 * Draws the ways to pair that need little or no typing, which `PairForm` places above and below
 * its address field. `OtherMethods` picks the blocks from the visit and hands its props on to
 * `LinkedSignIn` and `FromAccount`; a server chosen in the latter leads to the pairing page with
 * that address as `enrol`. `AccountKeys` works from the address in the form instead. Both sign-in
 * blocks use the first account of `offer` and end in `onSignIn`, and nothing here writes to the
 * form's state.
 */
import { QrCode, Smartphone } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { canScanQr } from '~/core/native/files/capture';
import { openExternal } from '~/core/native/links';
import { currentPairingInfo } from '~/core/servers/pairings';
import { hostOf, normalizeBase } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import type { PairFormProps } from './PairForm';

/**
 * Signs in to the server that a link names. Whoever made the link may want a sign-in for their own server, so the user
 * sees who gets it, and at whose page, before the key is there.
 */
function LinkedSignIn({ visit: { signInTo }, deps, offer, onSignIn }: PairFormProps) {
  const t = useTranslate();
  // Undefined while the offer has no data and also when its list is empty. `hosts` is then
  // undefined too, so no key is drawn.
  const account = offer.data?.accounts[0];
  // What the server offers belongs to the address in the form.
  if (normalizeBase(deps.state.server) !== signInTo) return null;
  // These names fill both the key's text and the hint. As JSON they are also the `of` of
  // `GrantKeys`, so a change of either host gives it a new value.
  const hosts = account && { server: hostOf(signInTo), provider: hostOf(account.authorization_endpoint) };
  return (
    <div className="pair-way" data-testid="linked-sign-in">
      <LoadState of={offer} loadingText={t('settings.checking')} empty={!account && t('pairing.noAccountsHere')} />
      {hosts && (
        <GrantKeys of={JSON.stringify(hosts)} className="pair-way">
          <Key look="primary" data-testid="enrol-sign-in" onClick={() => onSignIn(signInTo, account)}>
            {t('pairing.enrolSignIn', hosts)}
          </Key>
          <p className="hint">{t('pairing.signInAt', hosts)}</p>
        </GrantKeys>
      )}
    </div>
  );
}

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
  const { visit, servers, isMain, onScan, onAskPhone } = props;
  const t = useTranslate();
  const current = currentPairingInfo();
  // An `enrol` visit gets the linked sign-in alone. Once the user edits the address to another
  // server, `LinkedSignIn` returns null and this whole part is empty.
  if (visit.enrol) return <LinkedSignIn {...props} />;
  // Scanning needs `adding` and the note needs its opposite, so the two don't appear together.
  return (
    <>
      {visit.signInTo && <LinkedSignIn {...props} />}
      {servers.length > 0 && <FromAccount {...props} />}
      {visit.adding && canScanQr() && (
        <Key data-testid="scan-qr" onClick={onScan}>
          <QrCode size="1.2em" aria-hidden />
          {t('pairing.scanQr')}
        </Key>
      )}
      <div className="pair-way">
        <Key look={isMain ? 'primary' : 'plain'} data-testid="pair-from-phone" onClick={onAskPhone}>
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

/** The keys for signing in with an account and for creating one. */
export function AccountKeys({ deps: { state }, offer, onSignIn }: PairFormProps) {
  const t = useTranslate();
  const [opened, setOpened] = useState(false);
  const account = offer.data?.accounts[0];
  const signup = account?.signup;
  // The hint changes without waiting for the page to open, and it stays changed until this
  // component is mounted anew.
  const create = (page: string) => {
    void openExternal(page);
    setOpened(true);
  };
  // Without an account the sign-in key still works: `onSignIn` gets undefined as its optional
  // second argument, and the hint names no hosts. The block for creating an account needs a
  // `signup` page.
  return (
    <>
      <div className="pair-way">
        <Key data-testid="account-sign-in" onClick={() => onSignIn(state.server, account)}>
          {t('pairing.signInAccount')}
        </Key>
        <p className="hint">
          {account
            ? t('pairing.signInAt', { server: hostOf(state.server), provider: hostOf(account.authorization_endpoint) })
            : t('pairing.signInHint')}
        </p>
      </div>
      {signup && (
        <div className="pair-way">
          <Key data-testid="account-create" onClick={() => create(signup)}>
            {t('pairing.createAccount')}
          </Key>
          <p className="hint" data-testid="account-create-hint">
            {t(opened ? 'pairing.createAccountBack' : 'pairing.createAccountHint')}
          </p>
        </div>
      )}
    </>
  );
}
