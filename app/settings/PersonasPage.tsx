/*
 * Lets the user choose which agents offer each persona, in which projects it comes first, and
 * which models are trusted with the private ones. The page loads one scope from the chosen server,
 * and a row's edit key opens a form whose fields live in a draft, kept by server and form name.
 * Saves go through `save`, which sends the change, puts the server's answer in place of the loaded
 * scope, closes the forms and drops the draft. All rows share one action, so their keys wait while
 * a save runs.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { TextAreaField } from '~/composer/box/TextAreaField';
import {
  fetchPersonaScope,
  type PersonaScope,
  type PersonaScopeEntry,
  type ScopeChange,
  savePersonaScope,
} from '~/core/api/settings/presets';
import { agentLabel, codingAgents } from '~/core/model/harnesses';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { toggled } from '~/lib/data/lists';
import { dotted } from '~/lib/text';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Pill } from '~/shell/ui/Pill';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SettingsSubPage } from './page/SettingsSubPage';
import { Chips, IconKey, InlineForm, PrivateMark } from './page/subPageParts';
import { dropFormDraft, sendFormDraft, useFormDraft, useUnsavedNote } from './page/useFormDraft';
import { offeredAgents, scopeLine, scopeToSave, splitList, trustedLine } from './personaRules';

/** The names under which changes are kept until they are saved. */
const personaForm = (id: string) => `persona:${id}`;
/**
 * Lacks the `persona:` prefix, so it can't clash with a persona's draft, whatever the id of that
 * persona.
 */
const trustedForm = 'trustedModels';

interface FormProps {
  /** The server that has the personas. */
  server: string;
  busy: boolean;
  /** Drops the user's own values. */
  onUseHosts: () => void;
  /**
   * Closes the form and no more. The draft outlives it, which is why a closed row can still note
   * unsaved changes.
   */
  onClose: () => void;
}

function FormKeys({ server, form, busy, onUseHosts, onClose }: FormProps & { form: string }) {
  const t = useTranslate();
  // The draft has to go before the form closes, or the abandoned values would be back when it
  // opens again.
  const giveUp = () => {
    dropFormDraft(server, form);
    onClose();
  };
  return (
    <KeyRow>
      <Key waits={busy} onClick={onUseHosts}>
        {t('personas.useHosts')}
      </Key>
      <Key onClick={giveUp}>{t('common.cancel')}</Key>
      <BusyKey type="submit" look="primary" busy={busy}>
        {t('presets.save')}
      </BusyKey>
    </KeyRow>
  );
}

interface PersonaFormProps extends FormProps {
  id: string;
  entry: PersonaScopeEntry;
  /**
   * Null `agents` stands for every agent, unlike an empty list, with which no agent is picked.
   */
  onSave: (scope: { agents: string[] | null; projects: string[] }) => void;
}

/** Edits for which agents a persona is offered, and in which projects it comes first. */
function PersonaForm({ id, entry, onSave, ...keys }: PersonaFormProps) {
  const t = useTranslate();
  const form = personaForm(id);
  // The projects are edited as one text: a list of `a` and `b` becomes "a, b" here, and `save`
  // splits it at the commas again.
  const saved = { agents: offeredAgents(entry), projectsText: entry.projects?.join(', ') ?? '' };
  const { fields, change } = useFormDraft(keys.server, form, saved);
  const { agents, projectsText } = fields;
  // Chinese and Japanese keyboards write other commas.
  const save = () => onSave({ agents, projects: splitList(projectsText.replace(/[，、]/g, ','), ',') });
  // Picking an agent while every agent is on starts from an empty list, so that agent becomes the
  // only one instead of being taken out. From then on each press adds or removes one, and only the
  // first pill leads back to null.
  return (
    <InlineForm testId="persona-form" busy={keys.busy} onSubmit={save} onCancel={keys.onClose}>
      <Chips label={t('personas.agents')} testId="persona-agents">
        <Pill on={agents === null} onClick={() => change({ agents: null })}>
          {t('personas.everyAgent')}
        </Pill>
        {codingAgents.map((agent) => (
          <Pill
            key={agent}
            on={agents?.includes(agent) ?? false}
            onClick={() => change({ agents: toggled(agents ?? [], agent) })}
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
        onChange={(event) => change({ projectsText: event.target.value })}
        {...verbatimInput}
      />
      <FormKeys form={form} {...keys} />
    </InlineForm>
  );
}

interface TrustedModelsFormProps extends FormProps {
  patterns: string[];
  onSave: (patterns: string[]) => void;
}

/** Edits the patterns of the models that may see a persona's private side. */
function TrustedModelsForm({ patterns, onSave, ...keys }: TrustedModelsFormProps) {
  const t = useTranslate();
  // Each line is one pattern: the list is joined by line breaks here and split at them on submit.
  const { fields, change } = useFormDraft(keys.server, trustedForm, { text: patterns.join('\n') });
  const { text } = fields;
  return (
    <InlineForm busy={keys.busy} onSubmit={() => onSave(splitList(text, '\n'))} onCancel={keys.onClose}>
      <TextAreaField
        label={t('personas.trusted')}
        hint={t('personas.trustedFormat')}
        rows={4}
        placeholder="venice/*"
        autoFocus
        value={text}
        onChange={(event) => change({ text: event.target.value })}
        {...verbatimInput}
      />
      <FormKeys form={trustedForm} {...keys} />
    </InlineForm>
  );
}

interface PersonasProps {
  /** The server that has them. */
  server: string;
  scope: PersonaScope;
  action: Action;
  /**
   * Takes the full scope that the server answers with, not just the changed part, so it can
   * replace the old one.
   */
  onSaved: (scope: PersonaScope) => void;
}

function Personas({ server, scope, action, onSaved }: PersonasProps) {
  const t = useTranslate();
  // Holds one id, so opening a persona's form closes that of another. The form for the trusted
  // models has its own state and can be open beside it.
  const [editedId, setEditedId] = useState<string>();
  const [editsTrusted, setEditsTrusted] = useState(false);
  const personas = Object.entries(scope.scope);
  const unsavedNote = useUnsavedNote(server);

  // Sends one change, either to a persona or to the trusted models; whether it has an `id` decides
  // which draft is meant and what the action is called. `edited` is the scope on which the user's
  // edits were based. A return to the host's values goes without it, as it doesn't build on what
  // was shown.
  const save = (change: ScopeChange, message: string, edited?: PersonaScope) => {
    const job = async () => {
      // Called before the request, but the function it returns runs only after success. If the
      // save throws, the steps below are skipped, so the form stays open with its draft for
      // another try.
      const dropSent = sendFormDraft(server, 'id' in change ? personaForm(change.id) : trustedForm);
      onSaved(await savePersonaScope(change, { server }, edited));
      setEditedId(undefined);
      setEditsTrusted(false);
      dropSent();
      action.setNote(message);
    };
    return action.run('save', job, 'id' in change ? change.id : t('personas.trusted'));
  };
  // Null returns to the host's patterns. An empty list is an edit like any other and is sent with
  // the scope it was based on.
  const saveTrusted = (patterns: string[] | null) =>
    save({ trusted_models: patterns }, t('personas.trustedSaved'), patterns ? scope : undefined);

  // Waits during a save, since a successful one closes the forms and would also shut a form opened
  // meanwhile.
  const renderEditKey = (onClick: () => void) => (
    <IconKey label={t('presets.edit')} icon={Pencil} waits={action.busy} onClick={onClick} />
  );

  // The edit key is left out while the row's form is open. Going back to the host's values sends
  // null for both the agents and the projects, as one change.
  const renderPersona = ([id, entry]: [string, PersonaScopeEntry]) => (
    <ListRow
      key={id}
      data-persona={id}
      label={
        <>
          {id}
          {entry.private && <PrivateMark label={t('personas.private')} />}
        </>
      }
      hint={dotted(unsavedNote(personaForm(id)), scopeLine(t, scope, id, entry))}
      end={editedId !== id && renderEditKey(() => setEditedId(id))}
    >
      {editedId === id && (
        <PersonaForm
          server={server}
          id={id}
          entry={entry}
          busy={action.busy}
          onSave={(values) => save({ id, ...scopeToSave(scope, id, values) }, t('personas.saved', { id }), scope)}
          onUseHosts={() => save({ id, agents: null, projects: null }, t('personas.reset', { id }))}
          onClose={() => setEditedId(undefined)}
        />
      )}
    </ListRow>
  );

  // The trusted models can be edited even without personas or with private mode off; the latter
  // changes only the hint.
  return (
    <>
      {personas.length === 0 ? (
        <p className="load-state">{t('personas.none')}</p>
      ) : (
        <Section>
          <List>{personas.map(renderPersona)}</List>
        </Section>
      )}
      <Section testId="trusted-models" hint={t(scope.private_mode ? 'personas.trustedHint' : 'personas.privateOff')}>
        <List>
          <ListRow
            label={t('personas.trusted')}
            hint={dotted(unsavedNote(trustedForm), trustedLine(t, scope))}
            end={!editsTrusted && renderEditKey(() => setEditsTrusted(true))}
          >
            {editsTrusted && (
              <TrustedModelsForm
                server={server}
                patterns={scope.trusted_models}
                busy={action.busy}
                onSave={saveTrusted}
                onUseHosts={() => saveTrusted(null)}
                onClose={() => setEditsTrusted(false)}
              />
            )}
          </ListRow>
        </List>
      </Section>
    </>
  );
}

/** Where new chats offer each of the host's personas, and which models are trusted with the private ones. */
export function PersonasPage() {
  const t = useTranslate();
  const server = useChosenServer();
  // This is the load and not the scope itself: `data` is what gets rendered, and `setData` lets a
  // save put in the answer without another fetch.
  const scope = useLoad('personas', (signal) => fetchPersonaScope({ signal, server }));
  const action = useAction();
  return (
    <SettingsSubPage title={t('personas.title')} server={server} load={scope} action={action}>
      {scope.data && <Personas server={server} scope={scope.data} action={action} onSaved={scope.setData} />}
    </SettingsSubPage>
  );
}
