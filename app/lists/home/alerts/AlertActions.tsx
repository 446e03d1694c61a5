import { useState } from 'react';
import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { Confirm } from '~/shell/ui/feedback/Confirm';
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
export function AlertActions({ actions, running, onRun }: AlertActionsProps) {
  const t = useTranslate();
  const [confirming, setConfirming] = useState<AlertAction>();
  const run = (action: AlertAction) => {
    setConfirming(undefined);
    onRun(action);
  };

  if (confirming) {
    return (
      <Confirm
        question={t('home.alertActionConfirm', { label: confirming.label })}
        confirmLabel={confirming.label}
        confirmTestId="alert-action-yes"
        onConfirm={() => run(confirming)}
        onCancel={() => setConfirming(undefined)}
      />
    );
  }
  return (
    <div className="dash-keys">
      {actions.map((action) => (
        <Key
          key={action.id}
          data-action={action.id}
          disabled={running !== undefined}
          onClick={() => (action.id === harmlessAction ? run(action) : setConfirming(action))}
        >
          {running === action.id ? '…' : action.label}
        </Key>
      ))}
    </div>
  );
}
