/*
 * Draws one alert and gives the user two ways to deal with it: the actions that came with the
 * alert, and a key that signs a bridge in again or opens a new chat about the alert. A press on an
 * action passes through a confirmation, unless its id is `keep`, and reaches `runAction`, which
 * sends it and hands the outcome up through `onActed`; the parent gives it back as `result`.
 * Actions and the new chat have separate `useAction` states, so each has its own busy keys, but
 * they share one note at the foot of the card. A successful result takes the keys away, a failed
 * one leaves them for another try.
 */
import { useState } from 'react';
import { askNewChat } from '~/core/api/conversations/conversations';
import { runAlertAction } from '~/core/api/server/alerts';
import { threadPath } from '~/core/net/links/threadLinks';
import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import { handOver } from '~/core/sessions/sends/sends';
import { useSignInPress } from '~/devices/bridges/useSignInPress';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { showDirectionMarks } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { alertPrompt, entryKey, useServerOf } from '~/lists/home/dashboardRules';
import { Age, ServerChip } from '~/lists/home/rows/rowParts';
import { UsageWindows, useUsageWindows } from '~/sessions/usage/UsageWindows';
import { useFollow } from '~/shell/notices/useFollow';
import { BusyKey } from '~/shell/ui/BusyKey';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Outcome } from '~/shell/ui/feedback/Outcome';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';

export type AlertAction = DashboardAlert['actions'][number];

/** The one action that changes nothing, and so needs no confirmation. */
const harmlessAction = 'keep';

interface AlertActionsProps {
  actions: AlertAction[];
  /** The id of the action that is running. */
  running: string | undefined;
  onRun: (action: AlertAction) => void;
}

/** What the server offers to do about an alert. */
function AlertActions({ actions, running, onRun }: AlertActionsProps) {
  const t = useTranslate();
  // The whole action is held, not just its id, because the question needs its label and `onRun`
  // needs the object. Undefined means that the row of keys shows.
  const [confirming, setConfirming] = useState<AlertAction>();
  return (
    <GrantKeys of={confirming?.id ?? ''} busy={running !== undefined}>
      {confirming ? (
        <Confirm
          question={t('home.alertActionConfirm', { label: confirming.label })}
          confirmLabel={confirming.label}
          confirmTestId="alert-action-yes"
          onConfirm={() => {
            // The question closes first, so that the row of keys is back to show the action as
            // busy.
            setConfirming(undefined);
            // `confirming` still holds the action here, since the setter only affects the next
            // render.
            onRun(confirming);
          }}
          onCancel={() => setConfirming(undefined)}
        />
      ) : (
        <div className="dash-keys">
          {actions.map((action) => (
            <BusyKey
              key={action.id}
              data-action={action.id}
              busy={running === String(action.id)}
              onClick={() => (action.id === harmlessAction ? onRun(action) : setConfirming(action))}
            >
              {action.label}
            </BusyKey>
          ))}
        </div>
      )}
    </GrantKeys>
  );
}

const planUsageAlert = 'quota.claude';
const bridgePrefix = 'bridge.';

/** The level becomes a class name, so one that this app does not know counts as plain information. */
const levelClass = (level: string) => (level === 'needs' || level === 'warn' ? level : 'info');

/**
 * `failed` left out means success, and then the card hides its keys.
 */
export interface AlertResult {
  text: string;
  failed?: boolean;
}

interface AlertCardProps {
  alert: DashboardAlert;
  /**
   * The time from which `Age` counts back to the alert's last change.
   */
  now: number;
  onAck: () => void;
  /** One of the server's actions has run, with this outcome. */
  onActed: (outcome: string) => void;
  /** What came of the user's last action. The alert may be over, but its card stays until this is closed. */
  result?: AlertResult;
  onClose: () => void;
}

/** A server's warning, with the ways to deal with it. */
export function AlertCard({ alert, now, onAck, onActed, result, onClose }: AlertCardProps) {
  const t = useTranslate();
  const signIn = useSignInPress();
  const follow = useFollow();
  const acting = useAction();
  const opening = useAction();
  const { id, title, detail, fix, actions, server } = alert;
  const base = useServerOf()(alert);
  // A hook has to run on every render, so the condition sits in its argument: any alert but the
  // one about plan usage passes null.
  const usage = useUsageWindows(id === planUsageAlert ? base : null);
  const name = String(id);
  // `bridge.mail` gives `mail`. An id without the prefix gives undefined, which is why later
  // checks compare with undefined and don't test for an empty string.
  const bridge = name.startsWith(bridgePrefix) ? name.slice(bridgePrefix.length) : undefined;
  const level = levelClass(alert.level);

  const runAction = (action: AlertAction) => {
    // The foot of the card prefers an error of `opening`, so an old one has to go before this
    // action can show its own.
    opening.setNote();
    // Following starts at the press, before the wait, so that an outcome which arrives after the
    // user has left can still be told.
    const followed = follow(title);
    const act = async () => {
      const { message, note } = await runAlertAction(id, action.id, base);
      // With `||` an empty message counts as none: a message of '' and a note of 'Pruned' give
      // 'Pruned', and two empty ones give the general text.
      const outcome = message || note || t('home.alertActionDone', { label: action.label });
      onActed(outcome);
      followed.tellIfLeft({ text: t('common.labelled', { label: title, value: outcome }), path: '/' });
    };
    // The id serves as the name of the run, and `AlertActions` compares it with each key's id to
    // mark only the pressed one as busy.
    void acting.run(String(action.id), act, title);
  };
  const fixIt = () => {
    // A bridge needs the user's own sign-in, so no chat is started and no prompt is built.
    if (bridge !== undefined) return signIn(base, bridge);
    acting.setNote();
    const followed = follow(title);
    const open = async () => {
      // The time is taken before the request, so the message bears the moment of sending and not
      // that of the answer.
      const [prompt, sentAt] = [alertPrompt(alert), nowSeconds()];
      const { session, ...answer } = await askNewChat(prompt, { server: base });
      if (!session) return;
      // The prompt is handed over before the move to the thread, so that the message is already
      // there when the thread opens.
      handOver(session, { text: prompt, sentAt, answer, begins: true });
      followed.goTo({ path: threadPath(session), state: { title }, offer: t('newChat.ready', { words: title }) });
    };
    void opening.run('open', open, title);
  };
  // This tests `bridge` just as `fixIt` does; the two must agree, or the key would promise
  // something else than it does.
  const fixLabel = bridge === undefined ? 'home.alertFixIt' : 'bridges.signInAgain';

  return (
    <article className={`dash-card alert-card ${level}`} data-alert={id}>
      <div className="dash-line">
        <span className={`dot ${level}`} />
        <h3>{showDirectionMarks(title)}</h3>
        <ServerChip server={server} />
        <Age at={alert.changed_at} now={now} />
      </div>
      {detail && <p className="hint">{showDirectionMarks(detail)}</p>}
      {fix && <p className="hint">{t('home.alertFix', { fix: showDirectionMarks(fix) })}</p>}
      {usage && <UsageWindows windows={usage} compact />}
      {result && (
        <Outcome failed={result.failed} testId="alert-result" onClose={onClose}>
          {result.text}
        </Outcome>
      )}
      {(!result || result.failed) && (
        <>
          {actions.length > 0 && <AlertActions actions={actions} running={acting.running} onRun={runAction} />}
          <GrantKeys of={entryKey(alert)} className="dash-keys" busy={opening.busy}>
            <Key look="primary" busy={opening.busy} onClick={fixIt}>
              {t(opening.busy ? 'home.alertOpening' : fixLabel)}
            </Key>
            {alert.acked_at ? (
              <span className="hint">{t('home.alertSeen')}</span>
            ) : (
              <Key look="quiet" onClick={onAck}>
                {t('home.alertAck')}
              </Key>
            )}
          </GrantKeys>
        </>
      )}
      <ActionNote of={opening.error ? opening : acting} />
    </article>
  );
}
