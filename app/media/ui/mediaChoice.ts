import { useState } from 'react';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { readStored, readTab, writeStored, writeTab } from '~/lib/storage';

/** The choice made in this window, else the last one made in any. */
export const readChoiceText = (key: string) => readTab(key) || readStored(key);

/** A stored choice, or the fallback when it is none of the allowed ones. */
export function readMediaChoice<T extends string>(key: string, allowed: readonly T[], fallback: T): T {
  const stored = readChoiceText(key);
  return allowed.find((choice) => choice === stored) ?? fallback;
}

export function writeMediaChoice(key: string, value: string): void {
  writeTab(key, value);
  writeStored(key, value);
}

/** A choice that is read on mount and stored whenever it is made. */
export function useMediaChoice<T extends string>(key: string, allowed: readonly T[], fallback: T) {
  const [choice, setChoice] = useState(() => readMediaChoice(key, allowed, fallback));
  const choose = (next: T) => {
    writeMediaChoice(key, next);
    setChoice(next);
  };
  return [choice, choose] as const;
}

/** A choice among values that each have a label. */
export interface LabelledChoice<Value extends string> {
  value: Value;
  label: string;
  options: [value: Value, label: string][];
  choose: (value: Value) => void;
}

export function labelledChoice<Value extends string>(
  t: Translate,
  labels: Record<Value, TextKey>,
  value: Value,
  choose: (value: Value) => void,
  values = Object.keys(labels) as Value[],
): LabelledChoice<Value> {
  return { value, label: t(labels[value]), options: values.map((one) => [one, t(labels[one])]), choose };
}

/** A `useMediaChoice` among all the values that have a label. */
export function useLabelledChoice<Value extends string>(
  key: string,
  labels: Record<Value, TextKey>,
  fallback: NoInfer<Value>,
): LabelledChoice<Value> {
  const [value, choose] = useMediaChoice(key, Object.keys(labels) as Value[], fallback);
  return labelledChoice(useTranslate(), labels, value, choose);
}
