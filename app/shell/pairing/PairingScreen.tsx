/*
 * Turns one opening of the pairing page into a paired device or an error to show. The query string
 * is read once into a visit, which seeds a reducer. The pairing hooks share that reducer through
 * `deps`, so a result from any of them comes back as new state. That state then picks the view in
 * a fixed order: claim, phone request, join wait, redirect, form. Once `leaving` is set and there
 * is no claim, a timer leads away from the page.
 */
import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { scanQr } from '~/core/native/files/capture';
import { parsePairLink } from '~/core/pairing/pair/pair';
import { pendingSignInServer } from '~/core/pairing/pair/signIn';
import { readJoinPending, readPairAsk } from '~/core/pairing/pair/waits';
import { useDemoMode, usePaired } from '~/core/servers/pairingHooks';
import { storedServerBase } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { Redirect } from '~/shell/start/redirects';
import { ClaimView } from './ClaimView';
import { linkInForm } from './form/formLink';
import { PairForm } from './form/PairForm';
import { useAccountServers, useServerCheck } from './form/serverOffers';
import { JoinView, useJoinRequest } from './JoinView';
import { type PairingDeps, type PairingState, pairingStep } from './pairingState';
import { RequestView } from './RequestView';
import { readRelayRequest } from './relay/relayRequest';
import { useAccountSignIn } from './useAccountSignIn';
import { usePairAttempt } from './usePairAttempt';
import { usePhoneRequest, useRequestAnswers } from './usePhoneRequest';
import { readVisit, type Visit } from './visit';
import './pairing.css';

/**
 * A visit that brings a code or a sign-in return starts with `ask`, `relay` and `join` all null.
 * Otherwise stored waits are picked up again, and a stored `ask` wins over a stored relay request,
 * so at most one of those two is active.
 */
function initialState({ server: linked, code, lookup, enrol, adding, returned }: Visit): PairingState {
  // What still waits from an earlier visit, perhaps at another server, must not stand in the way of what the link is for.
  const resumes = !code && !returned;
  const ask = resumes ? readPairAsk() : null;
  // The first nonempty source wins: the link's server, the enrol server, a sign-in still under
  // way, then the stored server. When adding a server the stored one is skipped, so the field
  // starts empty instead of naming a server the device already uses.
  const server = linked || enrol || pendingSignInServer() || (adding ? '' : storedServerBase());
  return {
    server,
    link: '',
    code,
    opened: code ? { server, code, lookup } : undefined,
    busy: false,
    error: '',
    status: '',
    join: resumes ? readJoinPending() : null,
    joinEnded: '',
    ask,
    relay: resumes && !ask ? readRelayRequest() : null,
    askEnded: '',
  };
}

function Pairing({ visit }: { visit: Visit }) {
  const navigate = useNavigate();
  const [state, update] = useReducer(pairingStep, visit, initialState);
  const { leaving, claim } = state;
  const isDemo = useDemoMode();
  const hasServer = usePaired() && !isDemo;
  const deps: PairingDeps = { state, update, adding: visit.adding, demo: visit.demo };
  const pair = usePairAttempt(deps);
  const signIn = useAccountSignIn(deps);
  const offer = useServerCheck(state.server);
  // Until the server check has data, this counts as not offering phone requests.
  const phone = usePhoneRequest(deps, offer.data?.pair_request ?? false);
  useRequestAnswers(deps, pair);
  const stopJoining = useJoinRequest(deps);
  const servers = useAccountServers(visit.adding && !visit.enrol);

  // An effect event sees current values without being a dependency, so the mount effect can keep
  // an empty list. A sign-in return goes before a code, and a link that must be confirmed waits in
  // the form until the user submits it.
  const open = useEffectEvent(() => {
    if (visit.returned) void signIn.finish(visit.returned);
    else if (state.opened && !visit.mustConfirm) void pair(state.opened);
  });
  const opened = useRef(false);
  useEffect(() => {
    // Strict mode runs effects twice, and a sign-in code works only once.
    if (!opened.current) open();
    opened.current = true;
  }, []);

  // A claim holds the navigation back until it is gone. The cleanup cancels the old timer whenever
  // `leaving` changes or the page unmounts, and `replace` keeps Back from returning to the
  // finished pairing page.
  useEffect(() => {
    if (!leaving || claim) return;
    const timer = setTimeout(() => navigate(leaving.to, { replace: true }), leaving.afterMs);
    return () => clearTimeout(timer);
  }, [leaving, claim, navigate]);

  // `linkInForm` gives either a text key that says why the form can't be used, or the link to pair
  // with.
  const submit = (form: PairingState) => {
    const asked = linkInForm(form);
    if (typeof asked === 'string') update({ type: 'failed', error: translate(asked) });
    else void pair(asked);
  };
  const scan = async () => {
    update({ type: 'failed', error: '' });
    // Three results are told apart: undefined means the scan threw, null ends quietly with no
    // error, and text still has to parse as a pairing link.
    const text = await scanQr().catch(() => undefined);
    if (text === undefined) return update({ type: 'failed', error: translate('pairing.noScanner') });
    if (text === null) return;
    if (!parsePairLink(text)) return update({ type: 'failed', error: translate('pairing.notAPairingQr') });
    update({ type: 'write', fields: { link: text } });
    // The `state` of this closure predates the `write` above, so the scanned link is merged in by
    // hand. Submitting plain `state` would use the old link.
    submit({ ...state, link: text });
  };

  const { firstRun } = visit;
  if (claim) return <ClaimView claim={claim} deps={deps} />;
  // `askEnded` alone is enough to stay here, so the reason a request ended can still be read when
  // no request is left.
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
      offer={offer}
      onSubmit={() => submit(state)}
      onScan={scan}
      onAskPhone={phone.start}
      onSignIn={signIn.begin}
    />
  );
}

function Visited({ search }: { search: string }) {
  // The initializer runs once per mount, so a later change of `search` alone is ignored. A new
  // location key remounts this component and reads the visit afresh.
  const [visit] = useState(() => readVisit(search));
  return visit.isDone ? <Redirect to="/" /> : <Pairing visit={visit} />;
}

/** The only screen where this device gets a credential for a server. Each opened link resets it. */
export function PairingScreen() {
  const { key, search } = useLocation();
  return <Visited key={key} search={search} />;
}
