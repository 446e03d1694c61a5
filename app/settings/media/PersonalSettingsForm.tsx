/*
 * Shows the fields that the server describes about the user, group by group, and saves what the
 * user changes. PersonalSettingsForm owns the loaded settings and sends every answer through take,
 * which decides whether it replaces the whole form or one group. PersonalGroupForm draws a group
 * and keeps typed text as edits beside the server's values until a save has succeeded. Its jobs
 * run through one action, so a job that fails shows its error in that group and starts reading the
 * form again.
 */
import { Fragment } from 'react';
import {
  fetchPersonalSettings,
  type PersonalField,
  type PersonalGroup,
  type PersonalSettings,
  savePersonalSettings,
  tickPersonalChoice,
} from '~/core/api/settings/settings';
import { useReadingOn } from '~/devices/useReadingOn';
import { translate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { own } from '~/lib/data/records';
import { ErrorLine, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { editsAfterSave, pendingValues, TextField, TickList, withGroup } from './personalFields';
import { SpotifyRemote, SpotifySpeaker } from './spotifyBlocks';

export const personalTexts = [
  'settings.aboutYou',
  'settings.aboutYouNoLocation',
  'settings.aboutYouLocating',
  'settings.aboutYouUsePhone',
  'settings.aboutYouSignedInAs',
  'settings.aboutYouSignOut',
  'settings.aboutYouSignIn',
  'settings.aboutYouSave',
  'settings.aboutYouNote',
  'settings.aboutYouSources',
  'settings.aboutYouAvailable',
] as const;

/**
 * Accepts a coarse position up to ten minutes old (600,000 ms) and gives up after 15 seconds.
 */
const roughFix = { enableHighAccuracy: false, timeout: 15_000, maximumAge: 600_000 };

/** One rough position of this device; none if it cannot be had. */
const locateOnce = () =>
  new Promise<{ lat: number; lon: number } | undefined>((resolve) => {
    // A missing geolocation API, a refusal and a timeout all resolve to undefined. The promise
    // does not reject for them, so the caller has to check the result.
    if (!navigator.geolocation) return resolve(undefined);
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lon: coords.longitude }),
      () => resolve(undefined),
      roughFix,
    );
  });

interface PersonalGroupFormProps {
  group: PersonalGroup;
  /**
   * Values are keyed by field id. The promise has to reject when saving fails, because the typed
   * edits are let go once it resolves.
   */
  onSave: (values: Record<string, unknown>) => Promise<void>;
  onTick: (id: string, name: string, on: boolean) => Promise<void>;
  /** Reads the whole form again. */
  reload: () => Promise<void>;
  /** Reads it until it must show what has changed. */
  readOn: () => void;
}

/** One group of the server's fields. Switches save at once, typed fields with the group's key. */
function PersonalGroupForm({ group, onSave, onTick, reload, readOn }: PersonalGroupFormProps) {
  const t = useTexts(personalTexts);
  const groupAction = useAction();
  const run: Action['run'] = async (...job) => {
    const worked = await groupAction.run(...job);
    // If only the answer got lost, the change has been made.
    if (!worked) readOn();
    return worked;
  };
  // The Spotify blocks get this action too, so their failed jobs also start the reading on.
  const action = { ...groupAction, run };
  // Edits and the choice to show everything are shared state from the settings, not state of this
  // group. Edits of all groups lie in one record under their field ids.
  const { personalEdits, allChoices } = useSettings();
  const [edits, setEdits] = personalEdits;
  const [showAll, setShowAll] = allChoices;
  const { fields, signin } = group;
  const { busy } = action;

  // The edits are touched only after the save has resolved, so a failed save leaves the typed text
  // in place. editsAfterSave gets the present edits as well as those from when the save began,
  // since the user may have typed on in the meantime.
  const send = async (values: Record<string, unknown>) => {
    await onSave(values);
    setEdits((now) => editsAfterSave(now, edits, values));
  };
  // The job is named after the ids it saves: values for name and city run as 'save:name,city'.
  const save = (values: Record<string, unknown>) =>
    action.run(`save:${Object.keys(values)}`, () => send(values), group.label);
  // A tick sends one name of one field and leaves the edits alone, so text typed in other fields
  // stays unsaved and visible.
  const choose = (id: string, name: string, on: boolean) =>
    action.run(`save:${id}`, () => onTick(id, name, on), group.label);
  const locate = (id: string) =>
    action.run(
      'locate',
      async () => {
        const place = await locateOnce();
        // This calls send and not save, because the job already runs inside the action. No
        // position is not an exception here, so the error has to be set by hand.
        if (place) await send({ [id]: place });
        else action.setError(t('settings.aboutYouNoLocation'));
      },
      group.label,
    );

  const renderField = (field: PersonalField) => {
    const { id, kind, label, hint, value } = field;
    // Choices are tested before the kind, so a field that has them becomes a tick list whatever
    // its kind says.
    if (field.choices) {
      return (
        <TickList
          field={field}
          busy={busy}
          showAll={showAll}
          onShowAll={setShowAll}
          onChange={(name, on) => choose(id, name, on)}
        />
      );
    }
    // Anything but true, such as null for a value never set, shows as off.
    if (kind === 'bool') {
      return (
        <SwitchRow
          label={label}
          hint={hint}
          checked={value === true}
          busy={busy}
          onChange={(on) => save({ [id]: on })}
        />
      );
    }
    // Every other kind is edited as text. Each keystroke is added to the latest edits, so typing
    // in one field does not drop the text of another.
    return (
      <>
        <TextField
          field={field}
          edit={own(edits, id)}
          waits={busy}
          onEdit={(text) => setEdits((now) => ({ ...now, [id]: text }))}
        />
        {kind === 'place' && field.device_location && (
          <Key look="link" waits={busy} onClick={() => locate(id)}>
            {t(action.running === 'locate' ? 'settings.aboutYouLocating' : 'settings.aboutYouUsePhone')}
          </Key>
        )}
      </>
    );
  };

  const pending = pendingValues(fields, edits);
  const secret = fields.find(({ kind }) => kind === 'secret');
  // This affects only the wording of the submit key: it offers to sign in once the group has a
  // sign-in and its secret field holds an unsaved value, and to save otherwise.
  const signsIn = signin && secret && pending[secret.id];
  // A group of switches and tick lists alone gets neither a submit key nor a submit handler, since
  // those save at once.
  const hasTypedFields = fields.some(({ kind, choices }) => kind !== 'bool' && !choices);

  // While the user is signed in, the account's name and a sign-out key replace the fields. Signing
  // out is a save of null for every field in the group.
  return (
    <Stack title={group.label}>
      {signin?.signed_in ? (
        <>
          <p>{t('settings.aboutYouSignedInAs', { name: signin.user || signin.label })}</p>
          <Keys>
            <Key waits={busy} onClick={() => save(Object.fromEntries(fields.map(({ id }) => [id, null])))}>
              {t('settings.aboutYouSignOut')}
            </Key>
          </Keys>
        </>
      ) : (
        <Stack onSubmit={hasTypedFields ? () => save(pending) : undefined}>
          {fields.map((field) => (
            <Fragment key={field.id}>{renderField(field)}</Fragment>
          ))}
          {hasTypedFields && (
            <Keys>
              <Key type="submit" disabled={Object.keys(pending).length === 0} waits={busy}>
                {t(signsIn ? 'settings.aboutYouSignIn' : 'settings.aboutYouSave')}
              </Key>
            </Keys>
          )}
        </Stack>
      )}
      {group.spotify && <SpotifyRemote account={group.spotify} action={action} reload={reload} readOn={readOn} />}
      {group.spotify_speaker && <SpotifySpeaker account={group.spotify_speaker} action={action} reload={reload} />}
      {!group.available && group.reason && <p className="hint">{group.reason}</p>}
      <ErrorLine text={action.error?.message} />
    </Stack>
  );
}

/** What the user tells the server about themselves. The server describes every field. */
export function PersonalSettingsForm() {
  const t = useTexts(personalTexts);
  const { current: server, personal, personalOrder } = useSettings();
  const { data: settings, setData } = personal;

  /** Each answer is the whole form. Of a late one only the group counts that it was saved for. */
  const take = async (request: Promise<PersonalSettings>, saved?: string): Promise<void> => {
    // The place in the order is taken before the wait, so that isNewest can tell afterwards
    // whether another request has begun. If group A is saved and then B, and B answers first, A's
    // late answer changes only group A. A late answer to a plain reload is dropped.
    const isNewest = personalOrder();
    const answer = await request;
    // An answer without groups cannot be shown. After a save the form is fetched instead; that
    // fetch passes no group, so a second such answer ends here and does not loop.
    if (!answer.groups) return saved ? reload() : undefined;
    if (isNewest()) setData(answer);
    else if (saved) setData((shown) => withGroup(shown, answer, saved));
  };
  const reload = () => take(fetchPersonalSettings({ server }));
  // Errors are swallowed because nobody waits for these background reads, and the form stays as it
  // is when one fails.
  const readOn = useReadingOn({ loading: false, reload: () => void reload().catch(() => {}) });
  if (!settings) return null;

  return (
    <Section title={t('settings.aboutYou')} hint={settings.privacy}>
      <p className="hint">{t('settings.aboutYouNote')}</p>
      {settings.groups?.map((group) => (
        <PersonalGroupForm
          key={group.id}
          group={group}
          onSave={(values) => take(savePersonalSettings(values, { server }), group.id)}
          onTick={(id, name, on) => take(tickPersonalChoice(id, name, on, { server }), group.id)}
          reload={reload}
          readOn={readOn}
        />
      ))}
      {settings.sources.length > 0 && (
        <Stack title={t('settings.aboutYouSources')}>
          <div>
            {settings.sources.map(({ id, label, available, reason }) => (
              <p key={id} className="hint">
                {available
                  ? t('settings.aboutYouAvailable', { name: label })
                  : translate('common.labelled', { label, value: reason })}
              </p>
            ))}
          </div>
        </Stack>
      )}
    </Section>
  );
}
