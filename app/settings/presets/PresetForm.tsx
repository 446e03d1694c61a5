/*
 * Shows the fields of a preset as its saved values with the user's unsaved changes laid over them.
 * Each edit goes into a draft kept on this device for that server and form, not into state of the
 * component, so it is still there when the form is opened again. A submit hands the parent the
 * whole preset with its name trimmed, and leaves the draft alone. Of the ways to close the form,
 * the Cancel key forgets the draft, while the back key keeps it.
 */
import { TextAreaField } from '~/composer/box/TextAreaField';
import type { NewChatChoices, Preset } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/model/harnesses';
import { useTranslate } from '~/i18n/runtime';
import { mergeUnique } from '~/lib/data/lists';
import { InlineForm } from '~/settings/page/subPageParts';
import { dropFormDraft, useFormDraft } from '~/settings/page/useFormDraft';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { isNameTaken, presetAgents, presetForm } from './presetRules';

interface PresetFormProps {
  /** The server that has the preset. */
  server: string;
  /**
   * What the draft is compared with: a field that is set back to its value here leaves the draft.
   */
  initial: Preset;
  choices: NewChatChoices;
  busy: boolean;
  /** Those whose names it can't have. */
  presets: Preset[];
  onSave: (preset: Preset) => void;
  onClose: () => void;
}

/** Edits a new or an existing preset. */
export function PresetForm({ server, initial, choices, busy, presets, onSave, onClose }: PresetFormProps) {
  const t = useTranslate();
  // Made from the name the preset came with, not the one being typed, so that the draft stays
  // under one key while the user renames the preset.
  const form = presetForm(initial.name);
  const { fields: preset, change } = useFormDraft(server, form, initial);
  // Trimmed for the check and the save, but not in the box. Otherwise the space after a first word
  // would vanish before the second could be typed.
  const name = preset.name.trim();
  // The preset's first name is passed too, as its own entry may be among `presets` and must not
  // block saving it unrenamed.
  const isTaken = isNameTaken(name, initial.name, presets);
  // Asked twice: it disables the Save key, and `onSubmit` checks it again before handing anything
  // over.
  const canSave = name !== '' && !isTaken;
  // For the Cancel key alone. The form's `onCancel` gets plain `onClose`, so that leaving with the
  // back key doesn't lose what was written.
  const giveUp = () => {
    dropFormDraft(server, form);
    onClose();
  };

  // The value and handler that a text field spreads into itself. With the saved prompt 'Look at
  // it.', typing 'Look' keeps { prompt: 'Look' } in the draft and leaves the other fields as they
  // were.
  const textOf = (field: 'name' | 'profile' | 'model' | 'agents_md' | 'prompt') => ({
    value: preset[field],
    onChange: (event: { target: { value: string } }) => change({ [field]: event.target.value }),
  });

  const renderChoice = (field: 'persona' | 'role', offered: string[]) => {
    // The preset's saved choice is offered even if the server no longer lists it: with 'ada'
    // offered and 'bo' saved, both can be chosen. It is taken from `initial`, not from the draft,
    // so 'bo' doesn't disappear once the user picks another.
    const ids = mergeUnique(offered, initial[field] ? [initial[field]] : []);
    // With no ids the row would hold nothing but its blank option, so it is left out.
    if (ids.length === 0) return null;
    return (
      <SelectRow
        label={t(`presets.${field}`)}
        testId={`preset-${field}`}
        value={preset[field]}
        options={[{ value: '', label: t('presets.noPersona') }, ...ids.map((id) => ({ value: id, label: id }))]}
        onChange={(id) => change({ [field]: id })}
      />
    );
  };

  return (
    <InlineForm
      testId="preset-form"
      busy={busy}
      onSubmit={() => canSave && onSave({ ...preset, name })}
      onCancel={onClose}
    >
      <Field label={t('presets.name')} maxLength={40} autoFocus {...textOf('name')} />
      {isTaken && <Note failed>{t('chats.savedViewDuplicate')}</Note>}
      <SelectRow
        label={t('presets.agent')}
        testId="preset-agent"
        value={preset.agent}
        options={[
          { value: '', label: t('presets.defaultAgent') },
          ...mergeUnique(presetAgents, initial.agent ? [initial.agent] : []).map((agent) => ({
            value: agent,
            label: agentLabel(agent),
          })),
        ]}
        onChange={(agent) => change({ agent })}
      />
      <Field
        label={t('presets.login')}
        placeholder={t('presets.blankDefault')}
        {...verbatimInput}
        {...textOf('profile')}
      />
      <Field
        label={t('presets.model')}
        placeholder={t('presets.blankDefault')}
        {...verbatimInput}
        {...textOf('model')}
      />
      <SwitchRow label={t('presets.plan')} checked={preset.plan} onChange={(plan) => change({ plan })} />
      {renderChoice('persona', choices.personas)}
      {renderChoice('role', choices.roles)}
      <TextAreaField
        label={t('presets.agentsMd')}
        hint={t('presets.agentsMdHint')}
        rows={6}
        placeholder={choices.agents_md_default}
        spellCheck={false}
        {...textOf('agents_md')}
      />
      <TextAreaField label={t('presets.prompt')} hint={t('presets.promptHint')} rows={3} {...textOf('prompt')} />
      <KeyRow>
        <Key onClick={giveUp}>{t('common.cancel')}</Key>
        <BusyKey type="submit" look="primary" busy={busy} disabled={!canSave}>
          {t('presets.save')}
        </BusyKey>
      </KeyRow>
    </InlineForm>
  );
}
