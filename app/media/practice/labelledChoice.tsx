import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useMediaChoice } from '~/media/ui/choices/mediaChoice';
import { MenuRadios } from '~/shell/overlay/menuLines';

/** A stored choice of the practice tab among values that each have a label. */
export interface LabelledChoice<Value extends string> {
  value: Value;
  label: string;
  options: [value: Value, label: string][];
  choose: (value: Value) => void;
}

export const practiceStorageKey = (name: string) => `mivora.media.practice.${name}`;

export function useLabelledChoice<Value extends string>(
  name: string,
  labels: Record<Value, TextKey>,
  fallback: NoInfer<Value>,
): LabelledChoice<Value> {
  const t = useTranslate();
  const values = Object.keys(labels) as Value[];
  const [value, choose] = useMediaChoice(practiceStorageKey(name), values, fallback);
  return { value, label: t(labels[value]), options: values.map((one) => [one, t(labels[one])]), choose };
}

/** A choice as the items of a menu, which closes when one is chosen. */
export function ChoiceItems<Value extends string>({ of, close }: { of: LabelledChoice<Value>; close: () => void }) {
  const choose = (value: Value) => {
    of.choose(value);
    close();
  };
  return <MenuRadios options={of.options} value={of.value} onChoose={choose} />;
}
