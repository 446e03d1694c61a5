/*
 * Keeps a draft of the choice and derives everything else from it: `changeOf` compares it with the
 * role, and its result decides the note, the save key and what the page is told. That result is
 * undefined when there is nothing to save, null for the default, and otherwise a model's name.
 * Saving sends it, hands the new settings to the page and closes the chooser.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { type ModelRole, type ModelSettings, setModel } from '~/core/api/settings/models';
import { useTranslate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import { useAction } from '~/lib/async/useAction';
import { Chips, InlineForm } from '~/settings/page/subPageParts';
import { Input, verbatimInput } from '~/shell/ui/Field';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Pill } from '~/shell/ui/Pill';
import { changeOf, isModelName, isRefusal, type ModelDraft, saveErrorText } from './modelRules';

/** What a chooser tells the page. */
export interface ChooserEvents {
  /**
   * Called with true when a draft starts to differ, and with false when it no longer does or the
   * chooser goes away.
   */
  onUnsaved: (key: string, unsaved: boolean) => void;
  onSaved: (settings: ModelSettings) => void;
  /** The server says that this device is not an admin's. */
  onRefused: () => void;
}

/**
 * The role is read afresh on each render, so the draft is compared with the newest settings.
 */
interface ModelChooserProps extends ChooserEvents {
  server: string;
  role: ModelRole;
  onClose: () => void;
}

/** Picks a suggested model for a feature, another by its name, or the default. Nothing changes until Save. */
export function ModelChooser({ server, role, onUnsaved, onSaved, onRefused, onClose }: ModelChooserProps) {
  const t = useTranslate();
  const action = useAction();
  const [draft, setDraft] = useState<ModelDraft>({});
  // The fallback applies only to undefined. A `picked` of null, meaning the default, stays null,
  // so no suggested model is marked. An empty `typed` still counts as typing.
  const { picked = role.model, typed } = draft;
  const typing = typed !== undefined;
  const change = changeOf(draft, role);
  const unsaved = change !== undefined;
  const { busy } = action;

  const reportUnsaved = useEffectEvent((value: boolean) => onUnsaved(role.key, value));
  // The cleanup takes the report back, so closing the chooser with a draft leaves no unsaved mark
  // behind on the page.
  useEffect(() => {
    if (!unsaved) return;
    reportUnsaved(true);
    return () => reportUnsaved(false);
  }, [unsaved]);

  // Every edit also resets the note, so an error about the previous choice does not stay beside
  // the new one. Picking a model passes a draft without `typed`, which closes the text box.
  const edit = (next: ModelDraft) => {
    setDraft(next);
    action.setNote();
  };

  const save = () => {
    if (change === undefined) return;
    // Null skips the name check, since going back to the default sends no name.
    if (change !== null && !isModelName(change)) return action.setError(t('models.badName'));
    const saved = (settings: ModelSettings) => {
      onSaved(settings);
      onClose();
    };
    // Throws again so that the action still ends as failed; the chooser then stays open with its
    // draft. A refusal for want of admin rights is reported to the page first.
    const failed = (error: unknown) => {
      if (isRefusal(error, 'not_admin')) onRefused();
      throw new Error(saveErrorText(t, toError(error)));
    };
    void action.run('save', () => setModel(role.key, change, { server }).then(saved, failed), role.label || role.key);
  };

  // Two providers may suggest the same model, but a pill stands for a name alone: a, b, a gives
  // the pills a and b. Without suggestions the list is empty, and another name can still be typed.
  const models = [...new Set(role.suggestions?.map(({ model }) => model))];
  return (
    <InlineForm testId="model-picker" busy={busy} onSubmit={save} onCancel={unsaved ? undefined : onClose}>
      <Chips label={t('models.choose')}>
        {models.map((model) => (
          <Pill key={model} on={!typing && model === picked} onClick={() => edit({ picked: model })}>
            {model}
          </Pill>
        ))}
        <Pill on={typing} data-testid="model-other" onClick={() => edit({ ...draft, typed: typing ? undefined : '' })}>
          {t('models.other')}
        </Pill>
      </Chips>
      {typing && (
        <Input
          aria-label={t('models.otherPlaceholder')}
          placeholder={t('models.otherPlaceholder')}
          data-testid="model-other-input"
          maxLength={200}
          autoFocus
          value={typed}
          onChange={(event) => edit({ ...draft, typed: event.target.value })}
          {...verbatimInput}
        />
      )}
      {unsaved && (
        <Note testId="model-will-be">
          {change === null ? t('models.willBeDefault') : t('models.willBe', { model: change })}
        </Note>
      )}
      <ActionNote of={action} testId="model-choose-error" />
      <KeyRow>
        {role.chosen && (
          <Key
            on={change === null}
            aria-pressed={change === null}
            waits={busy}
            data-testid="model-default"
            onClick={() => edit({ picked: null })}
          >
            {t('models.backToDefault')}
          </Key>
        )}
        <Key waits={busy} data-testid="model-cancel" onClick={onClose}>
          {t('models.cancel')}
        </Key>
        <Key type="submit" look="primary" busy={busy} disabled={!unsaved} data-testid="model-save">
          {t(busy ? 'models.saving' : 'models.save')}
        </Key>
      </KeyRow>
    </InlineForm>
  );
}
