import type { PersonalField, PersonalSettings } from '~/core/api/settings/settings';
import { own } from '~/lib/data/records';

/** The text typed into each edited field, by the field's id. */
export type Edits = Record<string, string>;

/** What a group's save key sends. An emptied field is cleared with null, but an empty secret stays as it is stored. */
export function pendingValues(fields: Pick<PersonalField, 'id' | 'kind'>[], edits: Edits) {
  const values: Record<string, string | null> = {};
  for (const { id, kind } of fields) {
    const text = own(edits, id)?.trim();
    if (text === undefined || (kind === 'secret' && !text)) continue;
    values[id] = text || null;
  }
  return values;
}

/** The form with one group as another answer has it. */
export const withGroup = (shown: PersonalSettings, answer: PersonalSettings, id: string): PersonalSettings => ({
  ...shown,
  groups: shown.groups?.map((group) => (group.id === id && answer.groups?.find((one) => one.id === id)) || group),
});

/** The value of a tick list after one of its choices has changed: the chosen names, or null for none. */
export function chosenNames(choices: { name: string; chosen: boolean }[], changed: string, on: boolean) {
  const names = choices.filter(({ name, chosen }) => (name === changed ? on : chosen)).map(({ name }) => name);
  return names.join(',') || null;
}
