import { useLayoutEffect, useRef, useState } from 'react';
import { isComposing } from '~/composer/box/isComposing';
import {
  type AccessChange,
  fetchPeopleAccess,
  type PersonAccess,
  savePeopleAccess,
  useWithAccessChanges,
} from '~/core/api/account/access';
import { errorText, hasNoAnswer, statusOf } from '~/core/model/apiError';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { deviceRoles, roleLabel } from '~/devices/list/deviceLabels';
import { useReadingOn } from '~/devices/useReadingOn';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted, showDirectionMarks } from '~/lib/text';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { sendFormDraft, useFormDraft } from '~/settings/page/useFormDraft';
import { useServiceLabel } from '~/shell/controls/servers/ServiceNote';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { accessError } from './accessErrors';

/** The name under which the typed address is kept until it is added. */
const addForm = 'person';
const defaultRole = 'member';

interface AccessProps {
  save: (change: AccessChange) => Promise<void>;
}

function PersonRow({ person, action, save }: AccessProps & { person: PersonAccess; action: Action }) {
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

function AddPerson({ server, save }: AccessProps & { server: string }) {
  const t = useTranslate();
  const adding = useActionQueue();
  /** Why addresses were refused. The user may be typing the next ones, and read it only after the last. */
  const [refusals, setRefusals] = useState<readonly { name: string; why: string }[]>([]);
  const box = useRef<HTMLInputElement>(null);
  const { fields, change } = useFormDraft(server, addForm, { email: '', role: defaultRole });
  /** What is sent leaves the box at once. The device keeps it until the server has it. */
  const [isSent, setSent] = useState(false);
  /** The refused address that the box has got back. */
  const [returned, setReturned] = useState('');
  const typed = isSent ? '' : fields.email;
  const email = typed.trim();
  /** The role for an address that is yet to be typed. It is kept only together with that. */
  const [nextRole, setNextRole] = useState(defaultRole);
  const role = email ? fields.role : nextRole;

  const changeEmail = (next: string) => {
    // Whoever types over a refused address goes on with the next one, and has yet to read why that one is missing.
    const isNext = returned !== '' && next.length < 2;
    if (isNext) setReturned('');
    change({ email: next, role: next.trim() && !isNext ? role : defaultRole });
    setSent(false);
    if (email || next.trim()) setNextRole(defaultRole);
  };

  useLayoutEffect(() => {
    // Whoever types on without looking mustn't let in two addresses as one.
    if (returned && document.activeElement === box.current) box.current?.select();
  }, [returned]);

  const add = async () => {
    const name = showDirectionMarks(email);
    if (!email || adding.isQueued(name)) return;
    setRefusals((all) => all.filter((one) => one.name !== name && one.name !== returned));
    setReturned('');
    setSent(true);
    const dropSent = sendFormDraft(server, addForm);
    const job = () =>
      save({ email, role }).catch((error) => {
        setRefusals((all) => [...all, { name, why: errorText(error) }]);
        throw error;
      });
    if (await adding.run(name, job, name)) return dropSent();
    if (box.current?.value !== '') return;
    change({ email, role });
    setSent(false);
    setReturned(name);
  };
  return (
    <Form className="subpage-form" onSubmit={add}>
      {refusals.map(({ name, why }) => (
        <Note key={name} failed>
          {t('common.labelled', { label: name, value: why })}
        </Note>
      ))}
      <Field
        ref={box}
        label={t('peopleAccess.addLabel')}
        inputMode="email"
        value={typed}
        onChange={(event) => changeEmail(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // The browser would press the key, which ignores presses whenever the list above it has grown.
          event.preventDefault();
          if (!isComposing(event)) void add();
        }}
        {...verbatimInput}
      />
      <SelectRow
        label={t('peopleAccess.roleLabel')}
        value={role}
        options={deviceRoles.map((value) => ({ value, label: roleLabel(t, value) }))}
        onChange={(next) => (email ? change({ role: next }) : setNextRole(next))}
      />
      <GrantKeys of={server}>
        <KeyRow>
          <Key type="submit" look="primary" disabled={!email}>
            {t('peopleAccess.add')}
          </Key>
        </KeyRow>
      </GrantKeys>
      {adding.busy && <Note>{t('composer.sendingFile', { name: formatItems(adding.names) })}</Note>}
    </Form>
  );
}

/** Who may sign in to the server, and as what. An admin lets people in and takes them off the list. */
export function PeopleAccessPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const load = useLoad('people', (signal) => fetchPeopleAccess({ signal, server }));
  const people = useWithAccessChanges({ server }, load.data)?.people;
  const readOn = useReadingOn(load);
  const action = useAction();
  const isRefused = statusOf(load.error) === 403;

  const save = async (change: AccessChange) => {
    const saved = await savePeopleAccess(change, { server }).catch((error) => {
      // It may have been made all the same.
      if (hasNoAnswer({ error })) readOn();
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
          <AddPerson server={server} save={save} />
        </>
      )}
    </SettingsSubPage>
  );
}
