import { keepForm, useUnfinished } from '~/core/pairing/unfinished';
import { sameJson } from '~/lib/data/records';

/**
 * The fields of a form for a thing of the server `at`. What the user changes stays on this device until `keepForm` drops
 * it: after the form was saved, or when the user gives it up.
 */
export function useFormDraft<T extends object>(at: string, form: string, saved: T) {
  const fields: T = { ...saved, ...useUnfinished(at).forms[form] };
  const change = (changes: Partial<T>) => {
    const isChanged = ([name, value]: [string, unknown]) => !sameJson(value, saved[name as keyof T]);
    keepForm(at, form, Object.fromEntries(Object.entries({ ...fields, ...changes }).filter(isChanged)));
  };
  return { fields, change };
}
