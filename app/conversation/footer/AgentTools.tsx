import { ModelChip } from '~/composer/tools/ModelChip';
import { PlanChip, RunNowChip } from '~/composer/tools/ToolChip';
import type { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { useTranslate } from '~/i18n/runtime';
import { type Store, useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';

type AgentSettings = ReturnType<typeof useSessionSettings>;

interface AgentToolsProps extends AgentSettings {
  agent: string;
  /** Whether the next message runs ahead of those that wait for a free session. */
  runNow: Store<boolean>;
}

/** The model, plan and run-now chips, as far as the session allows them. */
export function AgentTools({ settings, busy, change, agent, runNow }: AgentToolsProps) {
  const runsNow = useStore(runNow);
  if (!settings?.can) return null;
  const { can, models, model, plan } = settings;
  return (
    <>
      {can.model && (agent === 'claude' || models.length > 0) && (
        <ModelChip
          models={models}
          value={model}
          busy={busy === 'model'}
          onPick={(id) => id !== model && void change({ model: id })}
        />
      )}
      {can.plan && <PlanChip on={plan} busy={busy === 'plan'} onToggle={(on) => void change({ plan: on })} />}
      <RunNowChip on={runsNow} onToggle={runNow.set} />
    </>
  );
}

/** Reminds the user under a question or permission request that plan mode is on. */
export function PlanHint({ settings, busy, change }: AgentSettings) {
  const t = useTranslate();
  if (!settings?.plan) return null;
  return (
    <p className="plan-hint hint" data-testid="plan-hint">
      {t('composer.planHint')}{' '}
      <Key look="link" waits={busy === 'plan'} onClick={() => void change({ plan: false })}>
        {t('composer.planTurnOff')}
      </Key>
    </p>
  );
}
