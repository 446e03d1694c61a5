import { hostOf, normalizeBase } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import type { PairFormProps } from './PairForm';

/**
 * Signs in to the server that a link names. Whoever made the link may want a sign-in for their own server, so the user
 * sees who gets it, and at whose page, before the key is there.
 */
export function LinkedSignIn({ visit: { signInTo }, deps, offer, onSignIn }: PairFormProps) {
  const t = useTranslate();
  const account = offer.data?.accounts[0];
  // What the server offers belongs to the address in the form.
  if (normalizeBase(deps.state.server) !== signInTo) return null;
  const hosts = account && { server: hostOf(signInTo), provider: hostOf(account.authorization_endpoint) };
  return (
    <div className="pair-way" data-testid="linked-sign-in">
      <LoadState of={offer} loadingText={t('settings.checking')} empty={!account && t('pairing.noAccountsHere')} />
      {hosts && (
        <GrantKeys of={JSON.stringify(hosts)} className="pair-way">
          <Key
            look="primary"
            data-testid="enrol-sign-in"
            waits={deps.state.busy}
            onClick={() => onSignIn(signInTo, account)}
          >
            {t('pairing.enrolSignIn', hosts)}
          </Key>
          <p className="hint">{t('pairing.signInAt', hosts)}</p>
        </GrantKeys>
      )}
    </div>
  );
}
