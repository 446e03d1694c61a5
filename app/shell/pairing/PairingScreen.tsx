import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { scanQr } from '~/core/native/files/capture';
import { parsePairLink } from '~/core/pairing/pair/links';
import { readJoinPending, readPairAsk } from '~/core/pairing/pair/waits';
import { useDemoMode, usePaired } from '~/core/pairing/pairingHooks';
import { authMode } from '~/core/pairing/pairings';
import { storedServerBase } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { Redirect } from '~/shell/start/redirects/Redirect';
import { useAccountServers } from './flows/useAccountServers';
import { useAccountSignIn } from './flows/useAccountSignIn';
import { useJoinRequest } from './flows/useJoinRequest';
import { usePairAttempt } from './flows/usePairAttempt';
import { usePhoneRequest } from './flows/usePhoneRequest';
import { useRequestAnswers } from './flows/useRequestAnswers';
import { useServerCheck } from './flows/useServerCheck';
import { PairForm } from './form/PairForm';
import { linkInForm } from './formLink';
import { JoinView } from './JoinView';
import type { PairingDeps } from './pairingState';
import { type PairingState, pairingStep } from './pairingState';
import { RequestView } from './RequestView';
import { readRelayRequest } from './relay/relayRequest';
import { readVisit, type Visit } from './visit';
import './pairing.css';

function initialState({ enrol, adding }: Visit): PairingState {
  const ask = readPairAsk();
  return {
    server: enrol || (adding ? '' : storedServerBase()),
    link: '',
    code: '',
    confirm: '',
    busy: false,
    error: '',
    status: '',
    join: readJoinPending(),
    joinEnded: '',
    ask,
    relay: ask ? null : readRelayRequest(),
    askEnded: '',
  };
}

function Pairing({ visit }: { visit: Visit }) {
  const navigate = useNavigate();
  const [state, update] = useReducer(pairingStep, visit, initialState);
  const { leaving, server } = state;
  const isDemo = useDemoMode();
  const hasServer = usePaired() && !isDemo;
  const deps: PairingDeps = { state, update, adding: visit.adding, demo: visit.demo };
  const { pair, pairByLink } = usePairAttempt(deps);
  const signIn = useAccountSignIn(deps);
  const { signup, takesRequests } = useServerCheck(server);
  const phone = usePhoneRequest(deps, takesRequests);
  useRequestAnswers(deps, pair);
  const stopJoining = useJoinRequest(deps);
  const servers = useAccountServers(visit.adding && !visit.enrol);

  const open = useEffectEvent(() => {
    if (visit.returned) return void signIn.finish(visit.returned);
    const asked = { server: visit.server || server, code: visit.code, lookup: visit.lookup };
    if (!visit.code) {
      if (visit.server) update({ type: 'write', fields: { server: visit.server } });
      if (visit.signIn && visit.firstRun) void signIn.begin(visit.server);
      return;
    }
    // An already paired user must confirm, since the link may be a phishing attempt.
    const confirm = !visit.firstRun && authMode() === 'device';
    update({ type: 'linkOpened', ...asked, confirm });
    if (!confirm) void pairByLink(asked);
  });
  const opened = useRef(false);
  useEffect(() => {
    // Strict mode runs effects twice, and a sign-in code works only once.
    if (!opened.current) open();
    opened.current = true;
  }, []);

  useEffect(() => {
    if (!leaving) return;
    const timer = setTimeout(() => navigate(leaving.to, { replace: true }), leaving.afterMs);
    return () => clearTimeout(timer);
  }, [leaving, navigate]);

  const submit = (form: PairingState) => {
    const asked = linkInForm(form);
    if (typeof asked === 'string') update({ type: 'failed', error: translate(asked) });
    else void pair(asked);
  };
  const scan = async () => {
    update({ type: 'failed', error: '' });
    const text = await scanQr().catch(() => undefined);
    if (text === undefined) return update({ type: 'failed', error: translate('pairing.noScanner') });
    if (text === null) return;
    if (!parsePairLink(text)) return update({ type: 'failed', error: translate('pairing.notAPairingQr') });
    update({ type: 'write', fields: { link: text } });
    submit({ ...state, link: text });
  };

  const { firstRun } = visit;
  if (state.relay || state.ask || state.askEnded) {
    return (
      <RequestView
        state={state}
        firstRun={firstRun}
        onAgain={phone.start}
        onCancel={phone.cancel}
        onBack={phone.forget}
      />
    );
  }
  if (state.join) return <JoinView join={state.join} firstRun={firstRun} onGiveUp={stopJoining} />;
  // An attempt that was begun before the user came back to this page has worked.
  if (firstRun && hasServer && !state.busy && !leaving) return <Redirect to="/" />;
  return (
    <PairForm
      visit={visit}
      deps={deps}
      servers={servers}
      signup={signup}
      onSubmit={() => submit(state)}
      onScan={scan}
      onAskPhone={phone.start}
      onSignIn={signIn.begin}
    />
  );
}

function Visited({ search }: { search: string }) {
  const [visit] = useState(() => readVisit(search));
  return visit.isDone ? <Redirect to="/" /> : <Pairing visit={visit} />;
}

/** The only screen where this device gets a credential for a server. Each opened link resets it. */
export function PairingScreen() {
  const { key, search } = useLocation();
  return <Visited key={key} search={search} />;
}
