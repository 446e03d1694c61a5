import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { type NewChatChoices, type Preset, removePreset } from '~/core/api/settings/presets';
import { useChosenServer } from '~/core/net/routing/useChosenServer';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { IconKey } from '~/settings/subpage/IconKey';
import { SettingsSubPage } from '~/settings/subpage/SettingsSubPage';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { PresetForm } from './PresetForm';
import { blankPreset, presetSummary, withPreset } from './presetRules';
import { loadPresets, replacePreset } from './renaming';

interface PresetsProps {
  /** The server that has them. */
  at: string;
  choices: NewChatChoices;
  load: Load<NewChatChoices>;
  action: Action;
}

function Presets({ at, choices, load, action }: PresetsProps) {
  const t = useTranslate();
  /** A new preset is edited under the empty name. */
  const [open, setOpen] = useState<{ editing?: string; deleting?: string }>({});
  const close = () => setOpen({});
  const { presets } = choices;

  /** Shows what a change has done to the list, until the server's own list is there. */
  const changed = (note: string, next: (presets: Preset[]) => Preset[]) => {
    load.setData((now) => ({ ...now, presets: next(now.presets) }));
    load.reload();
    close();
    action.setNote(note);
  };

  const save = (old: Preset, preset: Preset) =>
    action.run('save', async () => {
      await replacePreset(old, preset, at);
      changed(t('presets.saved', { name: preset.name }), (now) => withPreset(now, old.name, preset));
    });

  const remove = (name: string) =>
    action.run('delete', async () => {
      close();
      await removePreset(name, { at });
      changed(t('presets.deleted', { name }), (now) => now.filter((preset) => preset.name !== name));
    });

  const cancel = () => {
    close();
    // The failed change may have been made all the same, or half of it.
    if (action.error) load.reload();
  };

  const renderForm = (preset: Preset) => (
    <PresetForm
      initial={preset}
      choices={choices}
      busy={action.busy}
      onSave={(edited) => save(preset, edited)}
      onCancel={cancel}
    />
  );

  const renderKeys = (name: string) => (
    <>
      <IconKey label={t('presets.edit')} icon={Pencil} waits={action.busy} onClick={() => setOpen({ editing: name })} />
      <IconKey
        label={t('presets.delete')}
        icon={Trash2}
        waits={action.busy}
        onClick={() => setOpen({ deleting: name })}
      />
    </>
  );

  const renderRow = (preset: Preset) => {
    const { name } = preset;
    const isOpen = open.editing === name || open.deleting === name;
    return (
      <ListRow
        key={name}
        data-preset={name}
        label={name}
        hint={presetSummary(t, preset)}
        end={!isOpen && renderKeys(name)}
      >
        {open.editing === name && renderForm(preset)}
        {open.deleting === name && (
          <Confirm
            question={t('presets.confirmDelete', { name })}
            confirmLabel={t('presets.delete')}
            danger
            onConfirm={() => remove(name)}
            onCancel={close}
          />
        )}
      </ListRow>
    );
  };

  return (
    <>
      {presets.length > 0 && (
        <Section>
          <List>{presets.map(renderRow)}</List>
        </Section>
      )}
      {presets.length === 0 && open.editing === undefined && <p className="load-state">{t('presets.empty')}</p>}
      {open.editing === '' ? (
        renderForm(blankPreset)
      ) : (
        <Key waits={action.busy} onClick={() => setOpen({ editing: '' })}>
          <Plus size="1.1em" aria-hidden /> {t('presets.add')}
        </Key>
      )}
    </>
  );
}

/** The named sets of choices for starting a chat: add, edit, rename and delete them. */
export function PresetsPage() {
  const t = useTranslate();
  const at = useChosenServer();
  const choices = useLoad('presets', (signal) => loadPresets(at, signal));
  const action = useAction();
  return (
    <SettingsSubPage title={t('settings.presets')} at={at} load={choices} action={action}>
      {choices.data && <Presets at={at} choices={choices.data} load={choices} action={action} />}
    </SettingsSubPage>
  );
}
