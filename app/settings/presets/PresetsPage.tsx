/*
 * Loads the presets of the chosen server and shows each as a row that unfolds to a form or a
 * delete question. The page component owns the load and the action and hands both down, so a
 * change reports through that action and then reloads the list. One `open` state decides what is
 * unfolded, so no two forms or questions show at once. A save rereads the list, checks the name,
 * merges the edit, writes it, and removes the old name last. Unsaved words are kept per server,
 * under a form name made from the preset’s name.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import {
  fetchPresets,
  type NewChatChoices,
  type Preset,
  readPresetsToEdit,
  removePreset,
  savePreset,
  useWithPresets,
} from '~/core/api/settings/presets';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { keepForm, readUnfinished } from '~/core/pairing/unfinished';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { IconKey } from '~/settings/page/subPageParts';
import { dropFormDraft, sendFormDraft, useUnsavedNote } from '~/settings/page/useFormDraft';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { PresetForm } from './PresetForm';
import { blankPreset, isNameTaken, presetEdit, presetForm, presetSummary } from './presetRules';

/** What was typed into a preset that another device has deleted since becomes a new preset’s, which can be saved. */
function keepWordsOfDeleted(server: string, presets: Preset[]): void {
  const { forms } = readUnfinished(server);
  // The empty name counts as present, so that the new preset’s own form is not taken for a deleted
  // one’s.
  const names = [...presets.map(({ name }) => name), ''];
  const isOfDeleted = (form: string) => form.startsWith(presetForm('')) && !names.map(presetForm).includes(form);
  const form = Object.keys(forms).find(isOfDeleted);
  // A new preset that already has unsaved words is not overwritten. The deleted one’s words then
  // stay under their old form, and a later load tries again.
  if (!form || forms[presetForm('')]) return;
  // The name is what follows the prefix: `preset:Review` gives `Review`. It stands before the
  // spread, so a name kept in the form itself wins.
  keepForm(server, presetForm(''), { name: form.slice(presetForm('').length), ...forms[form] });
  dropFormDraft(server, form);
}

async function loadPresets(server: string, signal: AbortSignal): Promise<NewChatChoices> {
  const choices = await fetchPresets({ signal, server });
  keepWordsOfDeleted(server, choices.presets);
  return choices;
}

/**
 * The load and the action belong to the page, which also gives them to its frame.
 */
interface PresetsProps {
  /** The server that has them. */
  server: string;
  choices: NewChatChoices;
  load: Load<NewChatChoices>;
  action: Action;
}

function Presets({ server, choices, load, action }: PresetsProps) {
  const t = useTranslate();
  /**
   * A new preset is edited under the empty name. The one that was `sent` may be saved although no answer came, and can be sent
   * again from its form.
   */
  const [open, setOpen] = useState<{ editing?: string; deleting?: string; sent?: string }>({});
  // This forgets `sent` too, so from then on that name counts as taken again.
  const close = () => setOpen({});
  const { presets } = choices;
  const unsavedNote = useUnsavedNote(server);

  // Ends a change that succeeded. Nothing is awaited here, so the draft’s drop is called before
  // the reloaded list can reach `keepWordsOfDeleted`, which would otherwise take the words of a
  // preset just deleted or renamed for unfinished ones.
  const changed = (dropDraft: () => void, note: string) => {
    load.reload();
    close();
    dropDraft();
    action.setNote(note);
  };

  // If a save of `Review` got no answer, the list may hold `Review` already, and a second try
  // would be refused as a duplicate of itself. With nothing sent, no preset is left out.
  const withoutSent = (all: Preset[]) => all.filter(({ name }) => name !== open.sent);

  // For a new preset `old` is the blank one. Renaming `A` to `B` checks that no other `B` exists,
  // puts the changes on the present `A`, writes the result as `B` and then removes `A`.
  const save = (old: Preset, preset: Preset) => {
    const { name } = preset;
    const job = async () => {
      // The function returned here is called only through `changed`, after the last request, so a
      // failure on the way never reaches it.
      const dropSent = sendFormDraft(server, presetForm(old.name));
      // Another device may have used the name since the list was read, or changed other fields.
      const present = withoutSent(await readPresetsToEdit({ server }));
      if (isNameTaken(name, old.name, present)) throw new Error(t('chats.savedViewDuplicate'));
      const edit = presetEdit(old, preset);
      const next = edit(present.find((one) => one.name === old.name));
      // Set before the request, because its answer may be lost. The spread keeps `editing`, so the
      // form stays open for another try.
      setOpen((now) => ({ ...now, sent: name }));
      await savePreset(next, { server }, edit);
      // The old one is removed last, so that a failure loses nothing.
      if (old.name !== '' && old.name !== name) await removePreset(old.name, { server });
      changed(dropSent, t('presets.saved', { name }));
    };
    return action.run('save', job, name);
  };

  const remove = (name: string) => {
    // The question closes before the request starts. The draft is dropped only after the removal
    // succeeded.
    const job = async () => {
      close();
      await removePreset(name, { server });
      changed(() => dropFormDraft(server, presetForm(name)), t('presets.deleted', { name }));
    };
    return action.run('delete', job, name);
  };

  const closeForm = () => {
    close();
    // The failed change may have been made all the same, or half of it.
    if (action.error) load.reload();
  };

  const renderForm = (preset: Preset) => (
    <PresetForm
      server={server}
      initial={preset}
      choices={choices}
      busy={action.busy}
      presets={withoutSent(presets)}
      onSave={(edited) => save(preset, edited)}
      onClose={closeForm}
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
        hint={dotted(unsavedNote(presetForm(name)), presetSummary(t, preset))}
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

  // An `editing` of `''` means the new preset’s form and `undefined` means none, so the two are
  // compared exactly and not by truthiness.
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
          <Plus size="1.1em" aria-hidden /> {dotted(t('presets.add'), unsavedNote(presetForm('')))}
        </Key>
      )}
    </>
  );
}

/** The named sets of choices for starting a chat: add, edit, rename and delete them. */
export function PresetsPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const load = useLoad('presets', (signal) => loadPresets(server, signal));
  const choices = useWithPresets(server, load.data);
  const action = useAction();
  return (
    <SettingsSubPage title={t('settings.presets')} server={server} load={load} action={action}>
      {choices && <Presets server={server} choices={choices} load={load} action={action} />}
    </SettingsSubPage>
  );
}
