import { useTranslate } from '~/i18n/runtime';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import './tools.css';

interface ToolChipProps extends ButtonProps {
  on?: boolean;
  /** Its change is being saved. */
  busy?: boolean;
}

/** A chip in the composer's tool row: a setting for the next message. */
export function ToolChip({ on, busy, className, ...rest }: ToolChipProps) {
  const names = ['chip tool-chip', className, on && 'on', busy && 'busy'].filter(Boolean).join(' ');
  return (
    <Button
      className={names}
      aria-busy={busy || undefined}
      waits={busy}
      // The text box keeps the focus, and with it the on-screen keyboard.
      onPointerDownCapture={keepFocus}
      {...rest}
    />
  );
}

interface ToggleProps {
  on: boolean;
  busy?: boolean;
  onToggle: (on: boolean) => void;
}

/** Toggles plan mode, in which the agent plans before it changes anything. */
export function PlanChip({ on, busy, onToggle }: ToggleProps) {
  const t = useTranslate();
  const title = t(on ? 'composer.planOn' : 'composer.planOff');
  return (
    <ToolChip className="plan-chip" on={on} busy={busy} aria-pressed={on} title={title} onClick={() => onToggle(!on)}>
      {t('composer.plan')}
    </ToolChip>
  );
}

/** Makes the next message run ahead of those that wait for a free session. */
export function RunNowChip({ on, onToggle }: ToggleProps) {
  const t = useTranslate();
  return (
    <ToolChip
      className="run-now-chip"
      on={on}
      aria-pressed={on}
      data-testid="run-now-chip"
      title={t(on ? 'thread.runNowChipOn' : 'thread.runNowChipOff')}
      onClick={() => onToggle(!on)}
    >
      {t('thread.runNow')}
    </ToolChip>
  );
}
