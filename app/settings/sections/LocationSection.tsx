/*
 * Renders the location settings: switches for what the phone shares, warnings about what stops
 * them, the sites fetched over the phone, and how long the server keeps the history. Values come
 * from the shared settings data, and each part stays hidden until its value is there. A switch, a
 * removed site or a new retention time goes through that value’s `change`, which gets the new
 * value and the request that stores it. Forgetting history changes no setting, so it runs as a
 * separate action with its own note and error.
 */
import { useState } from 'react';
import { forgetHistory, saveHistoryKeep } from '~/core/api/settings/settings';
import { ApiError } from '~/core/model/apiError';
import { type PhoneLocationStatus, removeLocationFetchSite, setPhoneLocationOption } from '~/core/native/phoneLocation';
import { useServiceKey } from '~/core/net/routing/serviceServers';
import { translate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { localDay } from '~/lib/time';
import { ErrorLine, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { daysLabel, daysTexts } from './retention';

/**
 * One list serves both the lookup of texts and, through `as const`, the type below. A key used
 * with `t` in this section belongs here.
 */
export const locationTexts = [
  'settings.location',
  'settings.historyForgetToday',
  'settings.historyForgetTodayAsk',
  'settings.historyForgetAll',
  'settings.historyForgetAllAsk',
  'settings.historyKeep30',
  'settings.historyKeep90',
  'settings.historyKeep365',
  'settings.historyKeepForever',
  'settings.historyForgot',
  'settings.historyKeepFor',
  'settings.historyKeepAbout',
  'settings.historyFailed',
  'settings.locationAsk',
  'settings.locationAskAbout',
  'settings.locationShare',
  'settings.locationShareAbout',
  'settings.locationKeep',
  'settings.locationKeepAbout',
  'settings.locationRough',
  'settings.locationRoughAbout',
  'settings.locationAlerts',
  'settings.locationAlertsAbout',
  'settings.locationRefusedBackground',
  'settings.locationRefusedPrecise',
  'settings.locationRefused',
  'settings.locationOff',
  'settings.fetchSites',
  'settings.fetchSitesAbout',
  'settings.fetchSiteRemove',
  'settings.locationShareAboutStep',
  'settings.locationNeedsNotify',
  ...daysTexts,
] as const;

/**
 * Warnings are typed with this, so a key that is not in the list does not compile.
 */
type LocationText = (typeof locationTexts)[number];

/**
 * Each way to forget has its key’s label and its question together. The names `today` and `all`
 * are also the values of `asking`.
 */
const forgetTexts = {
  today: { label: 'settings.historyForgetToday', question: 'settings.historyForgetTodayAsk' },
  all: { label: 'settings.historyForgetAll', question: 'settings.historyForgetAllAsk' },
} as const;

/** Words a failure. If the server is away, the error names it: the days may be another's than the page's. */
function explain(error: unknown): never {
  // Errors of other kinds, and those of a server that is away, pass unchanged. The rest get the
  // section’s own wording but keep their status and payload. As this never returns,
  // `.catch(explain)` still rejects, and the caller sees the failure.
  if (!(error instanceof ApiError) || error.away) throw error;
  throw new ApiError(translate('settings.historyFailed'), error.status, error.payload, error);
}

/** How long the server keeps the places where the user has been, and two ways to forget them now. */
function LocationHistorySettings() {
  const t = useTexts(locationTexts);
  const { value, change, error } = useSettings().locationHistory;
  const [asking, setAsking] = useState<keyof typeof forgetTexts>();
  const action = useAction();
  if (!value) return null;

  // `null` is a real choice here and means forever. Within this component the name hides the list
  // of switches further down.
  const options = [
    { value: 30, label: t('settings.historyKeep30') },
    { value: 90, label: t('settings.historyKeep90') },
    { value: 365, label: t('settings.historyKeep365') },
    { value: null, label: t('settings.historyKeepForever') },
  ];
  const days = value.keep_days;
  // The server may hold a number that is not offered, and the select needs an option for it. With
  // 60 days an extra option goes on top; with 90 or `null` the list stays as it is.
  const unlisted = options.some((option) => option.value === days) ? [] : [{ value: days, label: daysLabel(t, days) }];

  const keep = (chosen: number | null) => {
    // Clears the note of an earlier forgetting, so that it does not seem to speak of the new
    // choice.
    action.setNote();
    change({ keep_days: chosen }, () => saveHistoryKeep(chosen).catch(explain));
  };
  // Closing the question does not disturb the job: `asking` is the value from the render in which
  // the user confirmed, so it still says `today` or `all` inside. Today is the local calendar day
  // at the time the job runs. The note is set only after the request succeeded.
  const forget = () => {
    setAsking(undefined);
    const job = async () => {
      await forgetHistory(asking === 'all' ? { all: true } : { day: localDay(new Date()) }).catch(explain);
      action.setNote(t('settings.historyForgot'));
    };
    void action.run('forget', job);
  };

  // The question takes the place of the two keys, so a second one cannot be asked meanwhile.
  return (
    <Stack>
      <SelectRow
        label={t('settings.historyKeepFor')}
        hint={t('settings.historyKeepAbout')}
        value={days}
        options={[...unlisted, ...options]}
        error={error}
        onChange={keep}
      />
      {asking ? (
        <Confirm
          danger
          question={t(forgetTexts[asking].question)}
          confirmLabel={t(forgetTexts[asking].label)}
          onConfirm={forget}
          onCancel={() => setAsking(undefined)}
        />
      ) : (
        <Keys>
          {(['today', 'all'] as const).map((what) => (
            <Key key={what} waits={action.busy} onClick={() => setAsking(what)}>
              {t(forgetTexts[what].label)}
            </Key>
          ))}
        </Keys>
      )}
      {action.note && <Note>{action.note}</Note>}
      {action.error && <Note failed>{action.error.message}</Note>}
    </Stack>
  );
}

/**
 * Each `name` is both the field of the phone’s status and the option that is sent to it, so the
 * two must stay the same. The switches appear in this order.
 */
const options = [
  { name: 'ask', label: 'settings.locationAsk', hint: 'settings.locationAskAbout' },
  { name: 'share', label: 'settings.locationShare', hint: 'settings.locationShareAbout' },
  { name: 'rough', label: 'settings.locationRough', hint: 'settings.locationRoughAbout' },
  { name: 'keep', label: 'settings.locationKeep', hint: 'settings.locationKeepAbout' },
  { name: 'alerts', label: 'settings.locationAlerts', hint: 'settings.locationAlertsAbout' },
] as const;

/**
 * The two particular refusals are tested before the general one, which would match them as well.
 * Without a refusal, sharing or keeping still needs the background permission: `share` on and
 * `background` off gives the background warning, while `ask` alone gives none.
 */
function permissionWarning({ refused, share, keep, background }: PhoneLocationStatus): LocationText | undefined {
  if (refused === 'background') return 'settings.locationRefusedBackground';
  if (refused === 'precise') return 'settings.locationRefusedPrecise';
  if (refused) return 'settings.locationRefused';
  return (share || keep) && !background ? 'settings.locationRefusedBackground' : undefined;
}

/** Why the location options that are switched on cannot work. */
function locationWarnings(status: PhoneLocationStatus): LocationText[] {
  const permission = permissionWarning(status);
  const warnings = permission ? [permission] : [];
  // This can stand beside a permission warning, as both may hold at once. `rough` or `alerts`
  // alone do not bring it up.
  if ((status.ask || status.share || status.keep) && !status.locationOn) warnings.push('settings.locationOff');
  return warnings;
}

/** The sites that the server may read over this phone's connection. */
function FetchSites() {
  const t = useTexts(locationTexts);
  const { value: sites, change, error } = useSettings().fetchSites;
  // Covers both a value that is not there yet and an empty list, so the title never stands without
  // sites.
  if (!sites?.length) return null;
  return (
    <Stack title={t('settings.fetchSites')}>
      <p className="hint">{t('settings.fetchSitesAbout')}</p>
      <List>
        {sites.map((host) => (
          <ListRow
            key={host}
            label={host}
            end={
              <Key
                look="link"
                onClick={() =>
                  change(
                    (now) => now.filter((site) => site !== host),
                    () => removeLocationFetchSite(host),
                  )
                }
              >
                {t('settings.fetchSiteRemove')}
              </Key>
            }
          />
        ))}
      </List>
      <ErrorLine text={error} />
    </Stack>
  );
}

/** What the phone tells the server about where it is. */
export function LocationSection() {
  const t = useTexts(locationTexts);
  const { location, notifier } = useSettings();
  // Used as the key of the history settings below. When it changes, React mounts them anew, so an
  // open question or a note about one server does not carry over to another.
  const serviceKey = useServiceKey();
  const { value: status, change, error } = location;
  if (!status) return null;
  // Compared with `false`, so that a notifier whose state is not known yet brings no warning.
  const needsNotifier = (status.share || status.keep) && notifier.value?.enabled === false;
  return (
    <Section title={t('settings.location')}>
      {options.map(({ name, label, hint }) => {
        // `undefined` means that the status has no such option, and its switch is left out.
        // `false` is an option that is off, and is shown.
        const checked = status[name];
        if (checked === undefined) return null;
        // The new status copies the old one with this field changed and `refused` cleared, so a
        // warning about an earlier refusal does not stay beside the new choice. Only the one
        // option is sent to the phone. The hint for `share` differs while `backgroundStep` is set.
        return (
          <SwitchRow
            key={name}
            label={t(label)}
            hint={t(name === 'share' && status.backgroundStep ? 'settings.locationShareAboutStep' : hint)}
            checked={checked}
            onChange={(on) =>
              change({ ...status, [name]: on, refused: undefined }, () => setPhoneLocationOption(name, on))
            }
          />
        );
      })}
      <ErrorLine text={error} />
      {locationWarnings(status).map((warning) => (
        <p key={warning} className="settings-warning" role="status">
          {t(warning)}
        </p>
      ))}
      <FetchSites />
      {needsNotifier && (
        <p className="settings-warning" role="status">
          {t('settings.locationNeedsNotify')}
        </p>
      )}
      <LocationHistorySettings key={serviceKey} />
    </Section>
  );
}
