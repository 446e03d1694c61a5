/*
 * Shows the personas of the chosen server and the list of trusted models, each with a form that
 * opens in its row. The page loads the scope and mounts the list only once there is data, so the
 * list has no loading state of its own. A save sends one change and puts the scope that the server
 * answers in place of the loaded one, from which the rows are drawn again. The page and its rows
 * share one action, so a save in any row makes the edit keys wait.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import {
  fetchPersonaScope,
  type PersonaScope,
  type PersonaScopeEntry,
  type ScopeChange,
  savePersonaScope,
} from '~/core/api/settings/presets';
import { useChosenServer } from '~/core/net/routing/useChosenServer';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { PrivateMark } from '~/settings/subpage/details';
import { IconKey } from '~/settings/subpage/IconKey';
import { SettingsSubPage } from '~/settings/subpage/SettingsSubPage';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { PersonaForm, TrustedModelsForm } from './scopeForms';
import { scopeLine, trustedLine } from './scopeRules';

interface PersonasProps {
  /** The server that has them. */
  at: string;
  scope: PersonaScope;
  /**
   * Made by the page, which also hands it to the frame around the list, so both see the same busy
   * state and note.
   */
  action: Action;
  onSaved: (scope: PersonaScope) => void;
}

function Personas({ at, scope, action, onSaved }: PersonasProps) {
  const t = useTranslate();
  // Holds a single id, so opening the form of one persona closes that of another. The trusted
  // models have their own flag, and their form can be open beside it.
  const [editedId, setEditedId] = useState<string>();
  const [editsTrusted, setEditsTrusted] = useState(false);
  const personas = Object.entries(scope.scope);

  // The steps after the request run only if it succeeds. A failed save therefore leaves the form
  // open with what was typed, and `onSaved` is not called.
  const save = (change: ScopeChange, message: string) =>
    action.run('save', async () => {
      // Sent to the same server that the scope was read from. The answer is a whole scope, not
      // just the changed entry, so it can replace the old one as it is.
      onSaved(await savePersonaScope(change, { at }));
      setEditedId(undefined);
      setEditsTrusted(false);
      action.setNote(message);
    });
  // Null comes from the key that drops the user's own list. The form itself hands over an array,
  // so the two remain different requests.
  const saveTrusted = (patterns: string[] | null) => save({ trusted_models: patterns }, t('personas.trustedSaved'));

  const renderEditKey = (onClick: () => void) => (
    <IconKey label={t('presets.edit')} icon={Pencil} waits={action.busy} onClick={onClick} />
  );

  // A row has either its edit key or its form. Going back to the host's values is an ordinary save
  // with null for both lists, and so it also closes the form and leaves a note.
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
      hint={scopeLine(t, scope, id, entry)}
      end={editedId !== id && renderEditKey(() => setEditedId(id))}
    >
      {editedId === id && (
        <PersonaForm
          entry={entry}
          busy={action.busy}
          onSave={(values) => save({ id, ...values }, t('personas.saved', { id }))}
          onUseHosts={() => save({ id, agents: null, projects: null }, t('personas.reset', { id }))}
          onCancel={() => setEditedId(undefined)}
        />
      )}
    </ListRow>
  );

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
            hint={trustedLine(t, scope)}
            end={!editsTrusted && renderEditKey(() => setEditsTrusted(true))}
          >
            {editsTrusted && (
              <TrustedModelsForm
                patterns={scope.trusted_models}
                busy={action.busy}
                onSave={saveTrusted}
                onUseHosts={() => saveTrusted(null)}
                onCancel={() => setEditsTrusted(false)}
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
  // Used for both reading and saving, so that a change goes to the server whose personas are on
  // the screen.
  const at = useChosenServer();
  const scope = useLoad('personas', (signal) => fetchPersonaScope({ signal, at }));
  const action = useAction();
  return (
    <SettingsSubPage title={t('personas.title')} at={at} load={scope} action={action}>
      {scope.data && <Personas at={at} scope={scope.data} action={action} onSaved={scope.setData} />}
    </SettingsSubPage>
  );
}
