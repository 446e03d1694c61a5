import { Fragment } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';

interface Chip {
  value: string;
  label: string;
  title?: string;
  /** Not installed, or signed out. */
  out?: boolean;
  /** A rule is drawn before it. */
  startsGroup?: boolean;
}

interface ChoiceChipsProps {
  label: string;
  chips: Chip[];
  value: string;
  testId?: string;
  onPick: (value: string) => void;
}

/** Chips that wrap, of which at most one is chosen. */
export const ChoiceChips = ({ label, chips, value, testId, onPick }: ChoiceChipsProps) => (
  // biome-ignore lint/a11y/useSemanticElements: no form, so no fieldset
  <div className="choice-chips" role="group" aria-label={label} data-testid={testId}>
    {chips.map((chip) => (
      <Fragment key={chip.value}>
        {chip.startsGroup && <hr />}
        <button
          type="button"
          className={classNames('pill', chip.value === value && 'on', chip.out && 'out')}
          title={chip.title}
          aria-pressed={chip.value === value}
          onClick={() => onPick(chip.value)}
        >
          {chip.label}
        </button>
      </Fragment>
    ))}
  </div>
);

interface ScopedChoiceChipsProps extends Omit<ChoiceChipsProps, 'chips'> {
  groups: { here: string[]; others: string[] };
}

/** Personas or roles: none, then those of this place, then the others. */
export function ScopedChoiceChips({ groups: { here, others }, ...rest }: ScopedChoiceChipsProps) {
  const t = useTranslate();
  const ids = [...here, ...others].map((id, at) => ({
    value: id,
    label: id,
    startsGroup: at > 0 && at === here.length,
  }));
  return <ChoiceChips {...rest} chips={[{ value: '', label: t('newChat.noPersona') }, ...ids]} />;
}
