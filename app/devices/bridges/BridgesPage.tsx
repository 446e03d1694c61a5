import { useState } from 'react';
import { useNavigate } from 'react-router';
import { type Bridge, type BridgeFlow, type BridgeLogin, logoutBridge } from '~/core/api/people/bridges';
import { hasNoAnswer, statusOf } from '~/core/model/apiError';
import { readItAvailable } from '~/core/native/sites/readIt';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { readUnfinished, type Unfinished } from '~/core/pairing/unfinished';
import { ActionToast } from '~/devices/ActionToast';
import { SiteSignIns } from '~/devices/SiteSignIns';
import { useReadingOn } from '~/devices/useReadingOn';
import { useTakenParams } from '~/devices/useTakenParams';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { sameJson } from '~/lib/data/records';
import { joinSummary, usePageContext } from '~/shell/ask/pageInView';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { historyIndex } from '~/shell/nav/back/goBack';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { BridgeCard } from './BridgeCard';
import { BridgeSuggestions } from './BridgeSuggestions';
import {
  forgetBridges,
  noteSetUp,
  noteSignedIn,
  noteSignedOut,
  readBridges,
  setSignedInNote,
  useWithChanges,
} from './knownBridges';
import { PhoneBridgesCard } from './phone/PhoneBridgesCard';
import { BridgeSignIn } from './signIn/BridgeSignIn';
import { pressedState } from './useSignInPress';
import './bridges.css';

/** The sites that the app's own browser is signed in to. */
function AppSignInsCard() {
  const t = useTranslate();
  const [note, setNote] = useState<{ text: string; failed?: boolean }>();
  return (
    <Section title={t('bridges.appSignIns')} hint={t('settings.bridgeFirst')}>
      <p className="hint">{t('bridges.appSignInsWhy')}</p>
      <SiteSignIns onNote={(text, failed) => setNote({ text, failed })} />
      {note?.text && <Note failed={note.failed}>{note.text}</Note>}
    </Section>
  );
}

interface ActiveSignIn {
  bridge: Bridge;
  flow: BridgeFlow;
  /** The login that runs already. */
  resumed?: string;
  /** It was picked in a list of chats, to which it returns. */
  returns?: boolean;
}

const signInTo = (bridge: Bridge, flow = bridge.flows[0], returns = false): ActiveSignIn | null =>
  flow ? { bridge, flow, returns } : null;

interface Link {
  signin: string;
  from: string;
}

const isNamed = ({ id }: Bridge, wanted: string) => id.toLowerCase() === wanted.toLowerCase();

function linkedSignIn(bridges: Bridge[], { signin, from }: Link): ActiveSignIn | null {
  const bridge = bridges.find((one) => isNamed(one, signin));
  return bridge?.reachable ? signInTo(bridge, undefined, from === 'messages') : null;
}

function resumedSignIn(bridges: Bridge[], kept: Unfinished['bridgeLogin']): ActiveSignIn | null {
  const bridge = bridges.find(({ id }) => id === kept?.bridge);
  const flow = bridge?.flows.find(({ id }) => id === kept?.flow);
  return bridge && flow ? { bridge, flow, resumed: kept?.login } : null;
}

/**
 * The sign-in that takes the page over: one that the user picks, here or on another page, or one that ran when this page
 * was left. It ends in `onEnd`, unless it was picked in a list of chats, to which it then returns. `shown` is the bridge
 * that a link names.
 */
function useActiveSignIn(server: string, bridges: Bridge[] | undefined, onEnd: (signedInTo?: Bridge) => void) {
  const navigate = useNavigate();
  const [active, setActive] = useState<ActiveSignIn | null>(null);
  const [link, setLink] = useState<Link>();
  // A link that nobody has pressed as a sign-in fills in, it doesn't act.
  const [shown, setShown] = useState('');
  useTakenParams(['signin', 'from'], (values, state) => {
    if (sameJson(state, pressedState)) setLink(values);
    else setShown(values.signin);
  });
  const [kept, setKept] = useState(() => readUnfinished(server).bridgeLogin);
  if (bridges && (link || kept)) {
    setLink(undefined);
    setKept(undefined);
    setActive(link ? linkedSignIn(bridges, link) : resumedSignIn(bridges, kept));
  }

  const end = (isSignedIn: boolean, isAwaited: boolean) => {
    const signedInTo = isSignedIn ? active?.bridge : undefined;
    // The list may have the account of one that ran while the page was away.
    if (signedInTo && !active?.resumed) noteSignedIn(server, signedInTo);
    forgetBridges(server);
    // The user may have opened something over the page since, or have gone back already.
    if (!active?.returns || !isAwaited) {
      setActive(null);
      return onEnd(signedInTo);
    }
    if (signedInTo) setSignedInNote(signedInTo.name);
    if (historyIndex() > 0) void navigate(-1);
    else void navigate('/chats', { replace: true });
  };

  return { active, shown, start: (bridge: Bridge, flow?: BridgeFlow) => setActive(signInTo(bridge, flow)), end };
}

function pageSummary(t: Translate, bridges: Bridge[], active?: ActiveSignIn | null): string {
  const lines = bridges.map(({ name, logins, reachable }) => {
    const accounts = logins.map((login) => `${login.name || login.id} ${login.state}`).join(' / ');
    return `${name}: ${accounts || t('bridges.noLogins')}${reachable ? '' : ` (${t('bridges.unreachable')})`}`;
  });
  return joinSummary(active && `${active.bridge.name}: ${active.flow.name}`, ...lines);
}

/** Trying again does not help where the server has no bridges for this device. */
function ListState({ list }: { list: Load<Bridge[]> }) {
  const t = useTranslate();
  const status = statusOf(list.error);
  if (status === 404) return <Note>{t('bridges.old')}</Note>;
  if (status === 403) return <Note>{t('bridges.notOwner')}</Note>;
  return <LoadState of={list} loadingText={t('settings.checking')} />;
}

/** The messaging bridges of the server and of this phone, with their accounts. */
export function BridgesPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const list = useLoad('bridges', (signal) => readBridges(server, signal));
  const bridges = useWithChanges(server, list.data);
  const readOn = useReadingOn(list);
  const action = useAction();
  // The one bridge whose folded ways to sign in are open.
  const [othersOpen, setOthersOpen] = useState<string>();
  // The one login whose sign-out awaits confirmation.
  const [confirming, setConfirming] = useState<{ bridge: string; login?: string }>();
  const signIn = useActiveSignIn(server, bridges, (signedInTo) => {
    if (signedInTo) action.setNote(t('bridges.signedIn', { bridge: signedInTo.name }));
    readOn();
  });
  usePageContext({ label: t('bridges.title'), summary: pageSummary(t, bridges ?? [], signIn.active) });

  if (signIn.active) return <BridgeSignIn {...signIn.active} server={server} onEnd={signIn.end} />;

  const start = (bridge: Bridge, flow?: BridgeFlow) => {
    action.setNote();
    setOthersOpen(undefined);
    setConfirming(undefined);
    signIn.start(bridge, flow);
  };
  const signOut = (bridge: Bridge, login: BridgeLogin) => {
    const name = login.name || bridge.name;
    const job = async () => {
      try {
        await logoutBridge(bridge.id, login.id, server);
        noteSignedOut(server, bridge.id, login.id);
        action.setNote(t('bridges.signedOut', { name }));
      } finally {
        // Also after a failure: without a whole answer, the account may be signed out or not.
        forgetBridges(server);
        readOn();
      }
    };
    return action.run('signOut', job, name);
  };
  const takeSetUp = (bridge: Bridge) => {
    noteSetUp(server, bridge);
    action.setNote(t('bridges.setUpDone', { bridge: bridge.name }));
  };

  return (
    <SubPage title={t('bridges.title')} className="bridges-page" testId="bridges-page">
      <SettingsOf server={server} />
      <ListState list={list} />
      <ActionToast of={action} />
      <BridgeSuggestions bridges={bridges ?? (list.error && !hasNoAnswer(list) ? [] : undefined)} onSignIn={start} />
      <PhoneBridgesCard />
      {bridges && <p className="hint">{t('bridges.intro')}</p>}
      {bridges?.length === 0 && <Note>{t('bridges.none')}</Note>}
      {bridges?.map((bridge) => (
        <BridgeCard
          key={bridge.id}
          bridge={bridge}
          server={server}
          shown={isNamed(bridge, signIn.shown)}
          busy={action.busy}
          confirming={confirming?.bridge === bridge.id ? confirming.login : undefined}
          onConfirming={(login) => setConfirming({ bridge: bridge.id, login })}
          othersOpen={othersOpen === bridge.id}
          onToggleOthers={() => setOthersOpen(othersOpen === bridge.id ? undefined : bridge.id)}
          onSignIn={(flow) => start(bridge, flow)}
          onSignOut={(login) => signOut(bridge, login)}
          onSetUp={takeSetUp}
        />
      ))}
      {readItAvailable() && <AppSignInsCard />}
    </SubPage>
  );
}
