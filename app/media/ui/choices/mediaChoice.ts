import { useState } from 'react';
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
