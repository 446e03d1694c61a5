import type { ModelRole } from '~/core/api/settings/models';
import { ApiError } from '~/core/net/apiError';
import type { TextKey, Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

export interface ModelDraft {
  /** A model's name; null for back to the default. */
  picked?: string | null;
  /** The text of the "Other" box while that is open. It takes the place of what was picked. */
  typed?: string;
}

/** What saving would send: a model's name or null. Undefined when the draft changes nothing. */
export function changeOf({ picked, typed }: ModelDraft, role: Pick<ModelRole, 'model' | 'chosen'>) {
  const choice = typed === undefined ? picked : typed.trim() || undefined;
  if (choice === null) return role.chosen ? null : undefined;
  return choice === role.model ? undefined : choice;
}

export const isModelName = (name: string) => /^[A-Za-z0-9][A-Za-z0-9._:/@+-]{0,119}$/.test(name);

/** Whether the server refused a request for this reason. */
export const isRefusal = (error: unknown, code: 'guest' | 'not_admin') =>
  error instanceof ApiError && error.status === 403 && error.payload.code === code;

const saveErrors: Record<string, TextKey> = {
  not_choosable: 'models.err.notChoosable',
  key: 'models.err.key',
  model: 'models.badName',
};

export function saveErrorText(t: Translate, error: Error): string {
  const known = error instanceof ApiError && own(saveErrors, String(error.payload.code));
  return known ? t(known) : t('models.err.other', { error: error.message });
}
