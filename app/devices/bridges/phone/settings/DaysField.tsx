import { useState } from 'react';
import type { LocalSettings } from '~/core/phone/sync/localSettings';
import { Field } from '~/shell/ui/Field';

const usualDays = 30;

interface DaysFieldProps {
  label: string;
  value: number | undefined;
  choice: NonNullable<LocalSettings['choosable']['history_days']>;
  busy: boolean;
  onSave: (days: number) => Promise<unknown>;
}

/** A number of days, rounded into its range and saved with Enter or when the box is left. */
export function DaysField({ label, value = usualDays, choice, busy, onSave }: DaysFieldProps) {
  const { min = 0, max = Number.POSITIVE_INFINITY, explain } = choice;
  // Undefined while the box shows the saved value.
  const [typed, setTyped] = useState<string>();

  const save = async () => {
    if (busy) return;
    const days = Math.min(max, Math.max(min, Math.round(Number.parseFloat(typed ?? ''))));
    if (Number.isFinite(days) && days !== value) {
      setTyped(String(days));
      await onSave(days);
    }
    setTyped(undefined);
  };

  return (
    <Field
      label={label}
      hint={explain}
      type="number"
      inputMode="numeric"
      step={1}
      min={choice.min}
      max={choice.max}
      value={typed ?? value}
      waits={busy}
      onChange={(event) => setTyped(event.target.value)}
      onKeyDown={(event) => event.key === 'Enter' && void save()}
      onBlur={save}
    />
  );
}
