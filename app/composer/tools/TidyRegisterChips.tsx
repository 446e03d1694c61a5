import { useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import './tools.css';

interface TidyRegisterChipsProps {
  registers: { key: string; label: string }[];
  /** The key of the register in use; without one it is the first. */
  active?: string;
  busy?: boolean;
  onPick: (key: string) => void;
}

/** The styles in which a tidied message can be rewritten. Shows only when there is a choice. */
export function TidyRegisterChips({ registers, active, busy, onPick }: TidyRegisterChipsProps) {
  const t = useTranslate();
  if (registers.length < 2) return null;
  const pressed = active || registers[0]?.key;
  return (
    <fieldset className="tidy-chips" aria-label={t('composer.tidy.registers')} data-testid="tidy-chips">
      {registers.map(({ key, label }) => (
        <Button
          key={key}
          className={key === pressed ? 'chip pill on' : 'chip pill'}
          data-testid={`tidy-chip-${key}`}
          aria-pressed={key === pressed}
          waits={busy}
          onClick={() => onPick(key)}
        >
          {label}
        </Button>
      ))}
    </fieldset>
  );
}
