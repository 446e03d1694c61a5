import type { PersonalField, PersonalSettings } from '~/core/api/settings/settings';
import { WebLink } from '~/devices/WebLink';
import { own } from '~/lib/data/records';
import { useTexts } from '~/settings/page/texts';
import { Field } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** The text typed into each edited field, by the field's id. */
export type Edits = Record<string, string>;

export const personalFieldTexts = [
  'settings.aboutYouSecretSet',
  'settings.aboutYouGetToken',
  'settings.aboutYouFromServer',
  'settings.ytSongs',
  'settings.ytFailed',
  'settings.ytUnread',
  'settings.ytShowFewer',
  'settings.ytShowAll',
] as const;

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

/** The edits without those that were saved. What was typed since they were sent is still to be saved. */
export const editsAfterSave = (now: Edits, sent: Edits, saved: Record<string, unknown>): Edits =>
  Object.fromEntries(Object.entries(now).filter(([id, text]) => !(id in saved && text === sent[id])));

/** The form with one group as another answer has it. */
export const withGroup = (shown: PersonalSettings, answer: PersonalSettings, id: string): PersonalSettings => ({
  ...shown,
  groups: shown.groups?.map((group) => (group.id === id && answer.groups?.find((one) => one.id === id)) || group),
});

interface TextFieldProps {
  field: PersonalField;
  /** What the user has typed; undefined while the field is not edited. */
  edit: string | undefined;
  waits: boolean;
  onEdit: (text: string) => void;
}

/** A field that is typed into, with its notes. A secret's box never holds the stored value. */
export function TextField({ field, edit, waits, onEdit }: TextFieldProps) {
  const t = useTexts(personalFieldTexts);
  const { kind, value, link } = field;
  const isSecret = kind === 'secret';
  const stored = !isSecret && typeof value === 'string' ? value : '';
  const plainType = kind === 'date' || kind === 'time' ? kind : 'text';
  return (
    <>
      <Field
        label={field.label}
        hint={field.hint}
        type={isSecret ? 'password' : plainType}
        autoComplete={isSecret ? 'new-password' : undefined}
        placeholder={isSecret && field.set ? t('settings.aboutYouSecretSet') : undefined}
        value={edit ?? stored}
        waits={waits}
        onChange={(event) => onEdit(event.target.value)}
      />
      {link && (
        <WebLink className="link" url={link}>
          {t('settings.aboutYouGetToken')}
        </WebLink>
      )}
      {field.source === 'env' && edit === undefined && <p className="hint">{t('settings.aboutYouFromServer')}</p>}
    </>
  );
}

interface TickListProps {
  field: PersonalField;
  busy: boolean;
  showAll: boolean;
  onShowAll: (all: boolean) => void;
  onChange: (name: string, on: boolean) => void;
}

/** A field with choices, of which any number can be on. Once some are, the others fold away. */
export function TickList({
  field: { label, choices_hint, choices = [] },
  busy,
  showAll,
  onShowAll,
  onChange,
}: TickListProps) {
  const t = useTexts(personalFieldTexts);
  const chosen = choices.filter((choice) => choice.chosen);
  const note = (songs = 0, error = '') => {
    if (songs > 0) return t('settings.ytSongs', { n: songs });
    return t(error ? 'settings.ytFailed' : 'settings.ytUnread');
  };
  return (
    <>
      <h4>{label}</h4>
      {choices_hint && <p className="hint">{choices_hint}</p>}
      {(showAll || chosen.length === 0 ? choices : chosen).map((choice) => (
        <SwitchRow
          key={choice.name}
          label={choice.name}
          hint={choice.chosen && note(choice.songs, choice.error)}
          checked={choice.chosen}
          busy={busy}
          onChange={(on) => onChange(choice.name, on)}
        />
      ))}
      {chosen.length > 0 && chosen.length < choices.length && (
        <Key look="link" onClick={() => onShowAll(!showAll)}>
          {showAll ? t('settings.ytShowFewer') : t('settings.ytShowAll', { n: choices.length })}
        </Key>
      )}
    </>
  );
}
