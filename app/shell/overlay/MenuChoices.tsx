import { type TextKey, useTranslate } from '~/i18n/runtime';
import { MenuItem } from './MenuItem';

interface MenuChoicesProps<Value extends string> {
  /** Every value that can be chosen, in the order in which they stand. */
  labels: Record<Value, TextKey>;
  value: Value;
  onChoose: (value: Value) => void;
}

/** The lines of a menu in which one value is chosen. */
export function MenuChoices<Value extends string>({ labels, value, onChoose }: MenuChoicesProps<Value>) {
  const t = useTranslate();
  return (Object.keys(labels) as Value[]).map((one) => (
    <MenuItem key={one} chosen={one === value} onClick={() => onChoose(one)}>
      {t(labels[one])}
    </MenuItem>
  ));
}
