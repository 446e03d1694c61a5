/*
 * Loads who has access to the chosen server, and lets an admin take people off the list or add
 * them below it. Both ways go through the one `save`, which sends the change and puts the server's
 * answer in place of the loaded list, so a success needs no second read. Rows share one action,
 * whereas `AddPerson` runs a queue of its own. If the server refuses the list with a 403, a
 * sentence stands in for both the list and the form.
 */
import { useState } from 'react';
import {
  fetchPeopleAccess,
  type PersonAccess,
  savePeopleAccess,
  useWithAccessChanges,
} from '~/core/api/account/access';
import { hasNoAnswer, statusOf } from '~/core/model/apiError';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { roleLabel } from '~/devices/list/deviceLabels';
import { useReadingOn } from '~/devices/useReadingOn';
import { useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted, showDirectionMarks } from '~/lib/text';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { useServiceLabel } from '~/shell/controls/servers/ServiceNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { AddPerson, type SaveAccess } from './AddPerson';
import { accessError } from './accessErrors';

interface PersonRowProps {
  person: PersonAccess;
  action: Action;
  save: SaveAccess;
}

/**
 * Each row keeps its own open question, but `action` is shared, so the remove keys of the other
 * rows wait while one removal runs.
 */
function PersonRow({ person, action, save }: PersonRowProps) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const [asks, setAsks] = useState(false);
  const { email, role, source, services } = person;
  // For display only. `save` gets the plain `email`, as the server must be sent the address that
  // it listed.
  const shownEmail = showDirectionMarks(email);
  // Without a `services` list this is undefined and the hint leaves services out. An empty list
  // gives an empty string, for which the hint says that there are none.
  const serviceNames = services?.map((id) => serviceLabel(id)).join(', ');

  const remove = async () => {
    // If this fails, the next line is not reached, so the question stays open and can be confirmed
    // again.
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

/** Who may sign in to the server, and as what. An admin lets people in and takes them off the list. */
export function PeopleAccessPage() {
  const t = useTranslate();
  const server = useChosenServer();
  const load = useLoad('people', (signal) => fetchPeopleAccess({ signal, server }));
  const people = useWithAccessChanges({ server }, load.data)?.people;
  const readOn = useReadingOn(load);
  const action = useAction();
  // Being no admin is treated as a state of the page. The error is therefore taken out of `load`
  // below, or it would be handed to `SettingsSubPage` as well as told here.
  const isRefused = statusOf(load.error) === 403;

  // Rejects when the change fails. Both callers rely on that: a row keeps its question open, and
  // `AddPerson` notes the refusal and may put the address back.
  const save: SaveAccess = async (change) => {
    const saved = await savePeopleAccess(change, { server }).catch((error) => {
      // It may have been made all the same.
      if (hasNoAnswer({ error })) readOn();
      // Throwing on from here also keeps `setData` from running without an answer.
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
