import { keepForm, readUnfinished, useUnfinished } from '~/core/pairing/unfinished';
import { useTranslate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';

/**
 * The fields of a form for a thing of a server. What the user changes stays on this device until `dropFormDraft`
 * forgets it.
 */
export function useFormDraft<T extends object>(server: string, form: string, saved: T) {
  const fields: T = { ...saved, ...useUnfinished(server).forms[form] };
  const change = (changes: Partial<T>) => {
    const isChanged = ([name, value]: [string, unknown]) => !sameJson(value, saved[name as keyof T]);
    keepForm(server, form, Object.fromEntries(Object.entries({ ...fields, ...changes }).filter(isChanged)));
  };
  return { fields, change };
}

/** Call it when the user gives a form up, or its thing has gone. */
export const dropFormDraft = (server: string, form: string) => keepForm(server, form);

/**
 * Call it when a form is sent, and what it returns when that was saved. What the user has changed in between, having left
 * the page and come back, stays.
 */
export function sendFormDraft(server: string, form: string): () => void {
  const draft = () => readUnfinished(server).forms[form];
  const sent = draft();
  return () => {
    if (sameJson(draft(), sent)) dropFormDraft(server, form);
  };
}

/** Returns a function that says of a form, by its name, that changes wait in it. */
export function useUnsavedNote(server: string) {
  const t = useTranslate();
  const { forms } = useUnfinished(server);
  return (form: string) => forms[form] && t('models.unsaved');
}
