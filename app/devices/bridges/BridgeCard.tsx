/*
 * Shows one messaging bridge as a card: its icon and state, any setup form, its accounts and the
 * ways to sign in. The card keeps no state of its own about open folds or questions; the page
 * passes that in and gets each change back through callbacks. Sign-ins and sign-outs are likewise
 * only asked for here and carried out by the page. Pictures are loaded from the server that runs
 * the bridge, with a logo or nothing in their place until they arrive.
 */
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Link } from 'react-router';
import { type Bridge, type BridgeFlow, type BridgeLogin, fetchBridgeImage } from '~/core/api/people/bridges';
import { displaySource } from '~/core/files/safeBytes';
import { facebookSite, readItAvailable, refreshSiteSignIns, useSignedInSites } from '~/core/native/sites/readIt';
import { isTeamsNetwork, openTeamsWeb } from '~/core/native/sites/teamsWeb';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { AccountRow, ChatsToggle } from './AccountRow';
import { loginDetails, loginName, loginStateLabel, shortDateTime } from './accountLabels';
import { isMessengerBridge, loginNeedsYou } from './knownBridges';
import { NetworkLogo } from './NetworkLogo';
import { BridgeSetupForm } from './signIn/FieldsForm';

async function loadPicture(path: string, server: string, signal: AbortSignal) {
  const bytes = await fetchBridgeImage(path, signal, server);
  return bytes.type.startsWith('image/') ? displaySource(bytes) : undefined;
}

interface RemoteIconProps {
  /** A path on the server. */
  src: string;
  server: string;
  avatar?: boolean;
  /** Stands in while there is no picture. */
  children?: ReactNode;
}

/** A bridge's icon or an account's picture. It is decoration: the name stands beside it. */
function RemoteIcon({ src, server, avatar, children }: RemoteIconProps) {
  // The server is part of the key, since the same path can be another picture on another server.
  // An empty path has no key and loads nothing.
  const picture = useLoad(src ? [src, server] : null, (signal) => loadPicture(src, server, signal)).data;
  // A picture comes as a Blob, which needs an object URL, or as a string that already serves as a
  // source. The hook is called in both cases, as React needs the same hooks on each render.
  const objectUrl = useObjectUrl(picture instanceof Blob ? picture : undefined);
  const url = typeof picture === 'string' ? picture : objectUrl;
  return (
    <span className={classNames('remote-icon', avatar && 'round')} aria-hidden>
      {url ? <img src={url} alt="" /> : children}
    </span>
  );
}

interface BridgeLoginRowProps {
  bridge: Bridge;
  /** The server that runs the bridge. */
  server: string;
  /**
   * One with an empty id gets no keys: hiding its chats and signing it out both go by the id.
   */
  login: BridgeLogin;
  /** A sign-out is running, of this login or another. */
  busy: boolean;
  /** The question whether to sign out is open. */
  confirming: boolean;
  setConfirming: (open: boolean) => void;
  /**
   * Starts the bridge's first way to sign in, so its key is shown only if the bridge has one, can
   * be reached and the login needs the user.
   */
  onSignIn: () => void;
  /**
   * The question closes once this resolves; a rejection leaves it open.
   */
  onSignOut: () => Promise<unknown>;
}

/** An account that is signed in through a bridge of the server. */
function BridgeLoginRow(props: BridgeLoginRowProps) {
  const { bridge, server, login, busy, confirming, setConfirming, onSignIn, onSignOut } = props;
  const t = useTranslate();
  const needsYou = loginNeedsYou(login.state);
  // The bridge's message goes first. The error is a fallback for a login that needs the user: one
  // that is up, with an error but no message, shows neither.
  const message = login.message || (needsYou ? login.error : '');
  const avatar = login.profile?.avatar;
  return (
    <AccountRow
      name={loginName(login)}
      state={login.state}
      stateLabel={needsYou ? t('bridges.needsYou') : loginStateLabel(t, login.state)}
      details={loginDetails(t, login)}
      avatar={avatar && <RemoteIcon src={avatar} server={server} avatar />}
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
        login.id && (
          <KeyRow>
            <ChatsToggle account={login.id} />
            {bridge.reachable && (
              <Key waits={busy} onClick={() => setConfirming(true)}>
                {t('bridges.signOut')}
              </Key>
            )}
            {needsYou && bridge.reachable && bridge.flows.length > 0 && (
              <Key look="primary" onClick={onSignIn}>
                {t('bridges.signInAgain')}
              </Key>
            )}
          </KeyRow>
        )
      )}
    </AccountRow>
  );
}

/** With more ways than this, all but the first are folded away. */
const flowsFoldAt = 3;

interface SignInWaysProps {
  bridge: Bridge;
  othersOpen: boolean;
  onToggleOthers: () => void;
  onStart: (flow: BridgeFlow) => void;
}

/** A key for a bridge's main way to sign in, and a row for each other way. */
function SignInWays({ bridge: { flows, logins }, othersOpen, onToggleOthers, onStart }: SignInWaysProps) {
  const t = useTranslate();
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Runs after the rows are in the page, so the ref is set. With 'nearest' the page moves no
    // further than it must, and not at all if the rows are in view.
    if (othersOpen) list.current?.scrollIntoView({ block: 'nearest' });
  }, [othersOpen]);

  const [main, ...others] = flows;
  // Must stay below the hooks, which have to run on each render, also for a bridge without flows.
  if (!main) return null;
  // With three flows, the key and two rows stand open under a hint. With four, the three others
  // wait behind a key of their own.
  const folds = flows.length > flowsFoldAt;
  // With an account already there, the key speaks of adding one and loses its primary look.
  const adds = logins.length > 0;
  // The flow is named only where there is a choice: two flows and no account give "sign in using"
  // with the first flow's name, a single flow just "sign in".
  const label =
    others.length > 0
      ? t(adds ? 'bridges.addAccountUsing' : 'bridges.signInUsing', { flow: main.name })
      : t(adds ? 'bridges.addAccount' : 'bridges.signIn');

  return (
    <div className="bridge-ways">
      <KeyRow>
        <Key look={adds ? 'plain' : 'primary'} title={main.description || main.name} onClick={() => onStart(main)}>
          {label}
        </Key>
        {folds && (
          <Key look="quiet" aria-expanded={othersOpen} onClick={onToggleOthers}>
            {t('bridges.otherWays')}
          </Key>
        )}
      </KeyRow>
      {others.length > 0 && (!folds || othersOpen) && (
        <div ref={list} className="bridge-other-ways">
          {!folds && <p className="hint">{t('bridges.orWith')}</p>}
          {others.map((flow) => (
            <LinkRow key={flow.id} label={<b>{flow.name}</b>} hint={flow.description} onClick={() => onStart(flow)} />
          ))}
        </div>
      )}
    </div>
  );
}

/** Whether the app itself is signed in to Facebook, which a Messenger bridge's sign-in undoes. */
function FacebookInAppLine() {
  const t = useTranslate();
  const signedIn = useSignedInSites().includes(facebookSite);
  useEffect(() => void refreshSiteSignIns(), []);
  return (
    <div>
      <p>
        {t('bridges.appFacebook', { state: t(signedIn ? 'settings.signedIn' : 'settings.notSignedIn') })}{' '}
        <Link className="link" to="/settings#sign-ins">
          {t('settings.signIns')} <ChevronRight size="1em" aria-hidden />
        </Link>
      </p>
      <p className="hint">{t('settings.bridgeFirst')}</p>
    </div>
  );
}

/** The way to the Teams web app, for what the bridge does not carry. */
function TeamsWebLine() {
  const t = useTranslate();
  return (
    <>
      <p className="hint">{t('bridges.openTeamsWhy')}</p>
      <KeyRow>
        <Key onClick={() => openTeamsWeb(t('composer.browserDone'))}>{t('bridges.openTeams')}</Key>
      </KeyRow>
    </>
  );
}

/** What stands beside a bridge's name; nothing while all is well. */
function stateOf({ setup, reachable, logins }: Bridge): TextKey | undefined {
  // The order decides which state wins, as only one is shown. A bridge that needs setup says so
  // even if it is also unreachable, and an unreachable one doesn't report on its logins.
  if (setup?.needed) return 'bridges.needsSetup';
  if (!reachable) return 'bridges.unreachable';
  if (logins.some(({ state }) => loginNeedsYou(state))) return 'bridges.needsYou';
  // Having no logins is the one state that the card shows without the attention look.
  return logins.length > 0 ? undefined : 'bridges.noLogins';
}

/**
 * The page holds a single open fold and a single open question for all its cards, so opening one
 * here closes that of another card.
 */
interface BridgeCardProps {
  bridge: Bridge;
  /** The server that runs it. */
  server: string;
  /** A link names it: the page shows it first. */
  shown: boolean;
  busy: boolean;
  /** The id of the login whose sign-out awaits confirmation. */
  confirming?: string;
  /**
   * Called without a login to close the question.
   */
  onConfirming: (login?: string) => void;
  othersOpen: boolean;
  onToggleOthers: () => void;
  /** Without a flow, the first one starts. */
  onSignIn: (flow?: BridgeFlow) => void;
  onSignOut: (login: BridgeLogin) => Promise<unknown>;
  /**
   * Gets the bridge that the setup form hands back, which the page then notes in place of the one
   * it had.
   */
  onSetUp: (bridge: Bridge) => void;
}

/** One bridge of the server: its state, its accounts and its ways to sign in. */
export function BridgeCard(props: BridgeCardProps) {
  const {
    bridge,
    server,
    shown,
    busy,
    confirming,
    onConfirming,
    othersOpen,
    onToggleOthers,
    onSignIn,
    onSignOut,
    onSetUp,
  } = props;
  const { id, name, reachable, setup, logins } = bridge;
  const t = useTranslate();
  const state = stateOf(bridge);
  // On the header and not the whole card, so the name comes to the middle of the screen even if
  // the card is taller than that.
  const head = useRef<HTMLElement>(null);
  // Depends on `shown` alone: later changes to the bridge don't scroll the page away from where
  // the user has gone.
  useEffect(() => {
    if (shown) head.current?.scrollIntoView({ block: 'center' });
  }, [shown]);
  return (
    <Section className={classNames('bridge-card', !reachable && 'missing')} aria-label={name} testId="bridge-card">
      <header ref={head}>
        <RemoteIcon src={bridge.icon} server={server}>
          <NetworkLogo id={bridge.network} name={name} size={28} />
        </RemoteIcon>
        <h2>{name}</h2>
        {state && <span className={classNames('badge', state !== 'bridges.noLogins' && 'attention')}>{t(state)}</span>}
      </header>
      {!reachable && bridge.error && <p className="hint">{bridge.error}</p>}
      {isMessengerBridge(bridge) && readItAvailable() && <FacebookInAppLine />}
      {isTeamsNetwork(bridge) && <TeamsWebLine />}
      {setup && <BridgeSetupForm bridgeId={id} server={server} setup={setup} onDone={onSetUp} />}
      {logins.length > 0 && (
        <List>
          {logins.map((login) => (
            <BridgeLoginRow
              key={login.id}
              bridge={bridge}
              server={server}
              login={login}
              busy={busy}
              confirming={confirming === login.id}
              setConfirming={(open) => onConfirming(open ? login.id : undefined)}
              onSignIn={() => onSignIn()}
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
