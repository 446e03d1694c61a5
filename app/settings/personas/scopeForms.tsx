/*
 * Holds the two forms that open in the rows of the personas page, one for the agents and projects
 * of a persona and one for the trusted models. Each copies its starting values into local state
 * when it mounts, and turns its text into a list only on submit. Sending, and closing the form
 * afterwards, are left to the parent. Both end in the same row of keys, of which just the last one
 * submits; the other two call the parent directly and ignore what was typed.
 */
import { useState } from 'react';
import type { PersonaScopeEntry } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/sessions/harnesses';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { Chips } from '~/settings/subpage/Chips';
import { InlineForm, TextAreaField } from '~/settings/subpage/InlineForm';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Pill } from '~/shell/ui/Pill';
import { personaAgents, splitList } from './scopeRules';

interface FormKeysProps {
  /**
   * Makes the host key wait and marks the submit key as busy. Cancel doesn't depend on it, and can
   * be pressed while a save runs.
   */
  busy: boolean;
  /** Drops the user's own values. */
  onUseHosts: () => void;
  onCancel: () => void;
}

function FormKeys({ busy, onUseHosts, onCancel }: FormKeysProps) {
  const t = useTranslate();
  return (
    <KeyRow>
      <Key waits={busy} onClick={onUseHosts}>
        {t('personas.useHosts')}
      </Key>
      <Key onClick={onCancel}>{t('common.cancel')}</Key>
      <BusyKey type="submit" look="primary" busy={busy}>
        {t('presets.save')}
      </BusyKey>
    </KeyRow>
  );
}

/**
 * The inherited props are for the row of keys: the form takes out its own and passes the rest on
 * unread.
 */
interface PersonaFormProps extends FormKeysProps {
  entry: PersonaScopeEntry;
  onSave: (scope: Pick<PersonaScopeEntry, 'agents' | 'projects'>) => void;
}

/** Edits for which agents a persona is offered, and in which projects it comes first. */
export function PersonaForm({ entry, onSave, ...keys }: PersonaFormProps) {
  const t = useTranslate();
  // Null means every agent, which is not the same as an empty list. From null, pressing the pill
  // of one agent starts with an empty list and so leaves that agent alone chosen, rather than all
  // but that one.
  const [agents, setAgents] = useState(entry.agents);
  // Kept as text while it is edited, so that a half-typed comma or space stays. The projects
  // ['tides', 'castwell'] start as “tides, castwell”, and null starts as an empty box.
  const [projectsText, setProjectsText] = useState(entry.projects?.join(', ') ?? '');
  const save = () => {
    const projects = splitList(projectsText, ',');
    // An emptied box is saved as null, not as an empty list. The agents go out as they are, where
    // null and an empty list differ.
    onSave({ agents, projects: projects.length > 0 ? projects : null });
  };
  return (
    <InlineForm testId="persona-form" onSubmit={save}>
      <Chips label={t('personas.agents')} testId="persona-agents">
        <Pill on={agents === null} autoFocus onClick={() => setAgents(null)}>
          {t('personas.everyAgent')}
        </Pill>
        {personaAgents.map((agent) => (
          <Pill
            key={agent}
            on={agents?.includes(agent) ?? false}
            onClick={() => setAgents(toggled(agents ?? [], agent))}
          >
            {agentLabel(agent)}
          </Pill>
        ))}
      </Chips>
      <Field
        label={t('personas.projects')}
        hint={t('personas.projectsHint')}
        placeholder="castwell, mivora-app"
        value={projectsText}
        onChange={(event) => setProjectsText(event.target.value)}
        {...verbatimInput}
      />
      <FormKeys {...keys} />
    </InlineForm>
  );
}

interface TrustedModelsFormProps extends FormKeysProps {
  patterns: string[];
  /**
   * Takes no null: giving up the user's own list goes through `onUseHosts`.
   */
  onSave: (patterns: string[]) => void;
}

/** Edits the patterns of the models that may see a persona's private side. */
export function TrustedModelsForm({ patterns, onSave, ...keys }: TrustedModelsFormProps) {
  const t = useTranslate();
  // One pattern on each line. The submit splits at the same line break, so the two separators must
  // change together.
  const [text, setText] = useState(patterns.join('\n'));
  return (
    <InlineForm onSubmit={() => onSave(splitList(text, '\n'))}>
      <TextAreaField
        label={t('personas.trusted')}
        hint={t('personas.trustedFormat')}
        rows={4}
        placeholder="venice/*"
        autoFocus
        value={text}
        onChange={(event) => setText(event.target.value)}
        {...verbatimInput}
      />
      <FormKeys {...keys} />
    </InlineForm>
  );
}
