import { useState } from 'react';
import {
  type AccessChange,
  fetchPeopleAccess,
  type PersonAccess,
  savePeopleAccess,
  useWithAccessChanges,
} from '~/core/api/account/access';
import { statusOf } from '~/core/model/apiError';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { deviceRoles, roleLabel } from '~/devices/list/deviceLabels';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted, showDirectionMarks } from '~/lib/text';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { ignoreComposingEnter } from '~/settings/page/subPageParts';
import { sendFormDraft, useFormDraft } from '~/settings/page/useFormDraft';
import { useServiceLabel } from '~/shell/controls/servers/ServiceNote';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { accessError } from './accessErrors';

/** The name under which the typed address is kept until it is added. */
const addForm = 'person';
const defaultRole = 'member';

interface AccessProps {
  action: Action;
  save: (change: AccessChange) => Promise<void>;
}

function PersonRow({ person, action, save }: AccessProps & { person: PersonAccess }) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const [asks, setAsks] = useState(false);
  const { email, role, source, services } = person;
  const shownEmail = showDirectionMarks(email);
  const serviceNames = services?.map((id) => serviceLabel(id)).join(', ');

  const remove = async () => {
    await save({ email, remove: true });
    setAsks(false);
  };
  return (
    <ListRow
      data-person={email}
      label={shownEmail}
      hint={
        <>
          {dotted(
            roleLabel(t, role),
            services && t('peopleAccess.services', { list: serviceNames || t('peopleAccess.servicesNone') }),
          )}
          {source === 'web' && (
            <>
              {' · '}
              <span title={t('peopleAccess.byWebHint')}>{t('peopleAccess.byWeb')}</span>
            </>
          )}
        </>
      }
      end={
        !asks && (
          <Key waits={action.busy} onClick={() => setAsks(true)}>
            {t('peopleAccess.remove')}
          </Key>
        )
      }
    >
      {asks && (
        <Confirm
          question={shownEmail}
          confirmLabel={t('peopleAccess.remove')}
          danger
          busy={action.busy}
          onConfirm={() => action.run('remove', remove, shownEmail)}
          onCancel={() => setAsks(false)}
        />
      )}
    </ListRow>
  );
}

function AddPerson({ server, action, save }: AccessProps & { server: string }) {
  const t = useTranslate();
  const { fields, change } = useFormDraft(server, addForm, { email: '', role: defaultRole });
  const email = fields.email.trim();
  /** The role for an address that is yet to be typed. It is kept only together with that. */
  const [nextRole, setNextRole] = useState(defaultRole);
  const role = email ? fields.role : nextRole;

  const changeEmail = (typed: string) => {
    change({ email: typed, role: typed.trim() ? role : defaultRole });
    if (email || typed.trim()) setNextRole(defaultRole);
  };

  const add = async () => {
    const dropSent = sendFormDraft(server, addForm);
    await save({ email, role });
    dropSent();
  };
  return (
    <Form
      className="subpage-form"
      busy={action.busy}
      onSubmit={() => action.run('add', add, email)}
      onKeyDown={ignoreComposingEnter}
    >
      <Field
        label={t('peopleAccess.addLabel')}
        inputMode="email"
        value={fields.email}
        onChange={(event) => changeEmail(event.target.value)}
        {...verbatimInput}
      />
      <SelectRow
        label={t('peopleAccess.roleLabel')}
        value={role}
        options={deviceRoles.map((value) => ({ value, label: roleLabel(t, value) }))}
        onChange={(next) => (email ? change({ role: next }) : setNextRole(next))}
      />
      {/* About the server, not the address: Enter must work right after the last letter. */}
      <GrantKeys of={server} busy={action.busy}>
        <KeyRow>
          <BusyKey type="submit" look="primary" busy={action.running === 'add'} disabled={!email}>
            {t('peopleAccess.add')}
          </BusyKey>
        </KeyRow>
      </GrantKeys>
    </Form>
  );
}

/** Who may sign in to the server, and as what. An admin lets people in and takes them off the list. */
export function PeopleAccessPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const load = useLoad('people', (signal) => fetchPeopleAccess({ signal, server }));
  const people = useWithAccessChanges({ server }, load.data)?.people;
  const action = useAction();
  const isRefused = statusOf(load.error) === 403;

  const save = async (change: AccessChange) => {
    const saved = await savePeopleAccess(change, { server }).catch((error) => {
      throw accessError(t, error);
    });
    load.setData(saved);
  };
  return (
    <SettingsSubPage
      title={t('peopleAccess.title')}
      server={server}
      load={isRefused ? { ...load, error: undefined } : load}
      action={action}
    >
      {isRefused && (
        <p className="load-state" role="status">
          {t('peopleAccess.notAdmin')}
        </p>
      )}
      {people && !isRefused && (
        <>
          <p className="hint">{t('peopleAccess.intro')}</p>
          {people.length === 0 ? (
            <p className="load-state">{t('peopleAccess.none')}</p>
          ) : (
            <Section>
              <List>
                {people.map((person) => (
                  <PersonRow key={person.email} person={person} action={action} save={save} />
                ))}
              </List>
            </Section>
          )}
          <AddPerson server={server} action={action} save={save} />
        </>
      )}
    </SettingsSubPage>
  );
}
