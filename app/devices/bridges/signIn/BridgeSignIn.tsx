/*
 * Runs one way of signing in to a bridge as a page of its own. SignInScreen creates a LoginRunner,
 * starts it in an effect and redraws from its store, while CurrentStep picks the view for the
 * state that the runner reports. What the user enters goes back through the runner's submit, and
 * the next step arrives through the same store. Back and Cancel both go through the runner's
 * leave, whereas unmounting runs the cleanup that runner.run returned. The login's id is kept per
 * server, so that a later visit can resume it or cancel it.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { type Bridge, type BridgeFlow, bridgeLoginCalls } from '~/core/api/people/bridges';
import { closeBridgeLogin } from '~/core/native/shell/bridgeLogin';
import { changeUnfinished, readUnfinished } from '~/core/pairing/unfinished';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { useOnReturn } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { BackButton } from '~/shell/nav/back/BackButton';
import { SubPage } from '~/shell/nav/SubPage';
import { scrollPageToTop, useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { useFollow } from '~/shell/notices/useFollow';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { FieldsForm, LinkedText, StepInstructions } from './FieldsForm';
import { isFlowOver, LoginRunner } from './LoginRunner';
import { CookiesStep, DisplayAndWaitStep } from './signInSteps';
import './signIn.css';

const Waiting = ({ children }: { children: ReactNode }) => (
  <p className="sign-in-waiting" role="status">
    <span className="spinner" aria-hidden /> {children}
  </p>
);

/**
 * The order of the checks matters: failure comes first, then no login yet, then a finished flow,
 * then a login without a step. Only after these can the step be taken apart. Each step's form is
 * keyed by its transaction id, or by its step id if that is empty, so a new step mounts a new
 * form.
 */
function CurrentStep({ runner, bridgeName }: { runner: LoginRunner; bridgeName: string }) {
  const t = useTranslate();
  const { login, startError, submitting = false } = useStore(runner.state);
  const submit = (values: Record<string, string>) => void runner.submit(values);

  // Compared with undefined because an empty message is a failure too; the text then falls back to
  // the login's error and at last to a general one.
  if (startError !== undefined || login?.status === 'failed') {
    return (
      <>
        <Note failed>
          <LinkedText text={startError || login?.error || t('bridges.failed')} />
        </Note>
        <Key look="primary" onClick={() => runner.begin()}>
          {t('bridges.tryAgain')}
        </Key>
      </>
    );
  }
  if (!login) return <Waiting>{t('bridges.starting')}</Waiting>;
  // Must come before the look at the step, since a flow that is over may still carry one, which
  // would otherwise be drawn as something to act on.
  if (isFlowOver(login)) return <Waiting>{t('bridges.finishing')}</Waiting>;
  if (!login.step) return <Waiting>{t('bridges.waiting')}</Waiting>;

  const { type, instructions, user_input: input, display_and_wait: display, cookies } = login.step;
  // A new step never shows what was typed into the last one.
  const stepKey = login.step.txn_id || login.step.step_id;
  if (type === 'user_input' && input) {
    return (
      <>
        <StepInstructions text={instructions} />
        <FieldsForm key={stepKey} fields={input.fields} autoFocus busy={submitting} onSubmit={submit}>
          <BusyKey type="submit" look="primary" busy={submitting}>
            {t('bridges.continue')}
          </BusyKey>
        </FieldsForm>
      </>
    );
  }
  if (type === 'display_and_wait' && display) {
    return (
      <>
        <DisplayAndWaitStep
          instructions={instructions}
          display={display}
          bridgeName={bridgeName}
          openUrl={login.open_url}
          onOpenedWindow={() => runner.windowOpened()}
        />
        <Waiting>{t('bridges.waiting')}</Waiting>
      </>
    );
  }
  if (type === 'cookies' && cookies) {
    return (
      <>
        <StepInstructions text={instructions} />
        <CookiesStep key={stepKey} cookies={cookies} submitting={submitting} onSubmit={submit} />
      </>
    );
  }
  // Reached by a step of another type, and also by a known type that came without its matching
  // details.
  return <Note>{t('bridges.needsBot', { bridge: bridgeName })}</Note>;
}

interface BridgeSignInProps {
  bridge: Bridge;
  flow: BridgeFlow;
  /** The login to go on with, if the page was left while it ran. */
  resumed?: string;
  /** The server that runs the bridge. */
  server: string;
  /** Called once. `isAwaited` says whether the user still has nothing but the sign-in before them. */
  onEnd: (isSignedIn: boolean, isAwaited: boolean) => void;
}

/** Ends the sign-in that was left at a server, of whichever bridge, because another one takes its place. */
function cancelLeft(server: string): void {
  // The record holds the bridge and flow of the earlier sign-in, which may differ from the ones
  // now opening, so the calls are built from the record and not from the props.
  const left = readUnfinished(server).bridgeLogin;
  if (!left) return;
  const { cancel } = bridgeLoginCalls(left.bridge, left.flow, server);
  // One that cannot be cancelled runs out by itself.
  cancel(left.login).catch(() => {});
}

function SignInScreen({ bridge, flow, resumed, server, onEnd }: BridgeSignInProps) {
  const t = useTranslate();
  const begin = useLateFailure();
  // The initializer runs once per mount, so later renders keep the same runner and its login.
  // BridgeSignIn therefore keys this screen by bridge and flow: another pair mounts a new screen
  // with a new runner.
  const [runner] = useState(
    () =>
      new LoginRunner({
        ...bridgeLoginCalls(bridge.id, flow.id, server),
        resumed,
        // Stores the bridge and flow beside the login, because cancelLeft needs all three. Without
        // a login the record is cleared.
        keep: (login) =>
          changeUnfinished(server, { bridgeLogin: login ? { bridge: bridge.id, flow: flow.id, login } : undefined }),
        clock: systemClock,
        begin: () => begin(bridge.name).failed,
        closeWindow: closeBridgeLogin,
      }),
  );
  const { login, startError, stepError, movedOn } = useStore(runner.state);
  const leave = () => runner.leave();

  // These three are effect events, so the effect below sees the latest props without listing them,
  // and a new onEnd from the parent does not restart the sign-in.
  const follow = useEffectEvent(useFollow({ own: '.bridge-sign-in' }));
  const end = useEffectEvent(onEnd);
  // A resumed login is itself the one on record, so cancelling here would end the very sign-in
  // that is to go on.
  const replace = useEffectEvent(() => resumed === undefined && cancelLeft(server));
  // The order counts: replace reads the stored login before the runner starts and records its own
  // over it. isAwaited is called only at the end, so it tells where the user is at that moment and
  // not at the start.
  useEffect(() => {
    const { isAwaited } = follow();
    replace();
    return runner.run((isSignedIn) => end(isSignedIn, isAwaited()));
  }, [runner]);
  useInnerPage(leave);
  useLayoutEffect(scrollPageToTop, []);
  // The user often finishes a step in another window or app. Polling on return and on focus shows
  // the result without waiting for the next regular poll.
  useOnReturn(() => void runner.poll());
  useEffect(() => {
    const poll = () => void runner.poll();
    window.addEventListener('focus', poll);
    return () => window.removeEventListener('focus', poll);
  }, [runner]);

  const title = t('bridges.signInTo', { bridge: bridge.name });
  // Changes only the wording of the last key; it calls leave either way.
  const failed = startError !== undefined || login?.status === 'failed';
  const bar = (
    <>
      <BackButton onTap={leave} />
      <h1>{title}</h1>
    </>
  );
  return (
    <SubPage title={title} bar={bar} className="bridge-sign-in" testId="bridge-sign-in">
      <p className="hint">{flow.name}</p>
      {movedOn && <Note>{t('bridges.movedOn')}</Note>}
      {stepError && <Note failed>{stepError}</Note>}
      <CurrentStep runner={runner} bridgeName={bridge.name} />
      <Key look="quiet" onClick={leave}>
        {t(failed ? 'common.close' : 'common.cancel')}
      </Key>
    </SubPage>
  );
}

/** The whole screen while one of a bridge's ways to sign in runs. Back and Cancel end the sign-in. */
export const BridgeSignIn = (props: BridgeSignInProps) => (
  <SignInScreen key={`${props.bridge.id}/${props.flow.id}`} {...props} />
);
