/*
 * Shows one login of a bridge with its state, its picture and either its keys or the question that
 * confirms a sign-out. Whether the question is open is the parent's state, so the row only asks
 * for a change through `setConfirming`. The keys that need the bridge itself appear only while it
 * is reachable, whereas the chats toggle stays.
 */
import type { Bridge, BridgeLogin } from '~/core/api/people/bridges';
import { AccountRow, ChatsToggle } from '~/devices/bridges/accounts/AccountRow';
import { loginDetails, loginName, loginStateLabel } from '~/devices/bridges/accounts/loginLabels';
import { loginNeedsYou } from '~/devices/bridges/loginStates';
import { shortDateTime } from '~/devices/bridges/shortDateTime';
import { useTranslate } from '~/i18n/runtime';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { RemoteIcon } from './RemoteIcon';

interface BridgeLoginRowProps {
  bridge: Bridge;
  /** The server that runs the bridge. */
  at: string;
  login: BridgeLogin;
  /** A sign-out is running, of this login or another. */
  busy: boolean;
  /** The question whether to sign out is open. */
  confirming: boolean;
  setConfirming: (open: boolean) => void;
  /**
   * Takes no flow, so the card's handler starts the bridge's first one. The key wraps the call in
   * an arrow function, as its click event would otherwise arrive in the place of a flow.
   */
  onSignIn: () => void;
  /**
   * The question closes once this promise resolves. If it rejects, the question stays open.
   */
  onSignOut: () => Promise<unknown>;
}

/** An account that is signed in through a bridge of the server. */
export function BridgeLoginRow(props: BridgeLoginRowProps) {
  const { bridge, at, login, busy, confirming, setConfirming, onSignIn, onSignOut } = props;
  const t = useTranslate();
  const needsYou = loginNeedsYou(login.state);
  // The login's own message comes first. Its error is a fallback for a lapsed sign-in only, so a
  // CONNECTED login with an error and no message shows neither.
  const message = login.message || (needsYou ? login.error : '');
  const avatar = login.profile?.avatar;
  return (
    <AccountRow
      name={loginName(login)}
      state={login.state}
      stateLabel={needsYou ? t('bridges.needsYou') : loginStateLabel(t, login.state)}
      details={loginDetails(t, login)}
      avatar={avatar && <RemoteIcon src={avatar} at={at} avatar />}
    >
      {message && <p className="hint">{message}</p>}
      {login.since ? <p className="hint">{t('bridges.since', { when: shortDateTime(login.since) })}</p> : null}
      {confirming ? (
        <Confirm
          danger
          question={t('bridges.confirmSignOut', { name: login.name || login.id, bridge: bridge.name })}
          confirmLabel={t('bridges.signOut')}
          busy={busy}
          onConfirm={() => onSignOut().then(() => setConfirming(false))}
          onCancel={() => setConfirming(false)}
        />
      ) : (
        <KeyRow>
          <ChatsToggle account={login.id} />
          {bridge.reachable && (
            <Key waits={busy} onClick={() => setConfirming(true)}>
              {t('bridges.signOut')}
            </Key>
          )}
          {needsYou && bridge.reachable && bridge.flows.length > 0 && (
            <Key look="primary" onClick={() => onSignIn()}>
              {t('bridges.signInAgain')}
            </Key>
          )}
        </KeyRow>
      )}
    </AccountRow>
  );
}
