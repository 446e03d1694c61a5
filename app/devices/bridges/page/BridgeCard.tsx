/*
 * Draws one bridge as a section: a badge picked from its state, lines for particular networks, a
 * setup form when the bridge brings one, its logins and its ways to sign in. The card keeps no
 * state: the open sign-out question, the unfolded list and the busy mark come in as props, and the
 * user's choices go back out through callbacks. An unreachable bridge still lists its logins but
 * offers no new sign-in.
 */
import type { Bridge, BridgeFlow, BridgeLogin } from '~/core/api/people/bridges';
import { readItAvailable } from '~/core/native/sites/readIt';
import { isTeamsNetwork } from '~/core/native/sites/teamsWeb';
import { isMessengerBridge, loginNeedsYou } from '~/devices/bridges/loginStates';
import { NetworkLogo } from '~/devices/bridges/NetworkLogo';
import { BridgeSetupForm } from '~/devices/bridges/signIn/BridgeSetupForm';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { BridgeLoginRow } from './BridgeLoginRow';
import { FacebookInAppLine, TeamsWebLine } from './networkLines';
import { RemoteIcon } from './RemoteIcon';
import { SignInWays } from './SignInWays';

/** What stands beside a bridge's name; nothing while all is well. */
function stateOf({ setup, reachable, logins }: Bridge): TextKey | undefined {
  // The first match wins, so the order ranks the causes. A bridge that needs setup and is also
  // unreachable says only that it needs setup, and a lapsed login counts only on a reachable
  // bridge.
  if (setup?.needed) return 'bridges.needsSetup';
  if (!reachable) return 'bridges.unreachable';
  // One lapsed login is enough: with two logins CONNECTED and a third LOGGED_OUT, the badge asks
  // for the user.
  if (logins.some(({ state }) => loginNeedsYou(state))) return 'bridges.needsYou';
  // Undefined draws no badge at all. Having no logins is the one state whose badge goes without
  // the attention style.
  return logins.length > 0 ? undefined : 'bridges.noLogins';
}

interface BridgeCardProps {
  bridge: Bridge;
  /** The server that runs it. */
  at: string;
  busy: boolean;
  /** The id of the login whose sign-out awaits confirmation. */
  confirming?: string;
  /**
   * Gets a login's id to open its question and undefined to close it. As the parent holds a single
   * id, at most one row of the card asks at a time.
   */
  onConfirming: (login?: string) => void;
  othersOpen: boolean;
  onToggleOthers: () => void;
  /** Without a flow, the first one starts. */
  onSignIn: (flow?: BridgeFlow) => void;
  onSignOut: (login: BridgeLogin) => Promise<unknown>;
  onSetUp: (bridge: Bridge) => void;
}

/** One bridge of the server: its state, its accounts and its ways to sign in. */
export function BridgeCard(props: BridgeCardProps) {
  const { bridge, at, busy, confirming, onConfirming, othersOpen, onToggleOthers, onSignIn, onSignOut, onSetUp } =
    props;
  const { id, name, reachable, setup, logins } = bridge;
  const t = useTranslate();
  const state = stateOf(bridge);
  return (
    <Section className={classNames('bridge-card', !reachable && 'missing')} aria-label={name} testId="bridge-card">
      <header>
        <RemoteIcon src={bridge.icon} at={at}>
          <NetworkLogo id={bridge.network} name={name} size={28} />
        </RemoteIcon>
        <h2>{name}</h2>
        {state && <span className={classNames('badge', state !== 'bridges.noLogins' && 'attention')}>{t(state)}</span>}
      </header>
      {!reachable && bridge.error && <p className="hint">{bridge.error}</p>}
      {isMessengerBridge(bridge) && readItAvailable() && <FacebookInAppLine />}
      {isTeamsNetwork(bridge) && <TeamsWebLine />}
      {setup && <BridgeSetupForm bridgeId={id} at={at} setup={setup} onDone={onSetUp} />}
      {logins.length > 0 && (
        <List>
          {logins.map((login) => (
            <BridgeLoginRow
              key={login.id}
              bridge={bridge}
              at={at}
              login={login}
              busy={busy}
              confirming={confirming === login.id}
              setConfirming={(open) => onConfirming(open ? login.id : undefined)}
              onSignIn={onSignIn}
              onSignOut={() => onSignOut(login)}
            />
          ))}
        </List>
      )}
      {reachable && (
        <SignInWays bridge={bridge} othersOpen={othersOpen} onToggleOthers={onToggleOthers} onStart={onSignIn} />
      )}
    </Section>
  );
}
