/*
 * Shows an alert's actions as buttons and asks for confirmation before passing on any but the
 * harmless one. The caller runs the action and reports its progress through the running id.
 */
import { useState } from 'react';
import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { GrantKeys } from '~/shell/ui/GrantKeys';

/**
 * Taken from the alert's own type, so it follows any change there.
 */
export type AlertAction = DashboardAlert['actions'][number];

/** The one action that changes nothing, and so needs no confirmation. */
const harmlessAction = 'keep';

/**
 * Any running action marks the whole group as busy, but only the button with the same id shows as
 * busy itself.
 */
interface AlertActionsProps {
  actions: AlertAction[];
  /** The id of the action that is running. */
  running: string | undefined;
  onRun: (action: AlertAction) => void;
}

/** What the server offers to do about an alert. */
export function AlertActions({ actions, running, onRun }: AlertActionsProps) {
  const t = useTranslate();
  // Holds the whole action, since the question needs its label and the caller its value. While
  // undefined, the buttons show.
  const [confirming, setConfirming] = useState<AlertAction>();
  return (
    <GrantKeys of={confirming?.id ?? ''} busy={running !== undefined}>
      {confirming ? (
        <Confirm
          question={t('home.alertActionConfirm', { label: confirming.label })}
          confirmLabel={confirming.label}
          confirmTestId="alert-action-yes"
          busy={running !== undefined}
          onConfirm={() => onRun(confirming)}
          onCancel={() => setConfirming(undefined)}
        />
      ) : (
        <div className="dash-keys">
          {actions.map((action) => (
            <BusyKey
              key={action.id}
              data-action={action.id}
              busy={running === action.id}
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
