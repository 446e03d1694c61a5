/*
 * Shows the phone's location options as switches, with warnings for what keeps them from working.
 * All of it rests on the status in the settings context: each switch passes a changed copy of it
 * to `change`, along with the call that sets the option on the phone. The warnings are derived
 * from that status in each render and not stored. Below them come the sites the server may fetch
 * through the phone and the location history settings.
 */
import {
  type PhoneLocationStatus,
  removeLocationFetchSite,
  setPhoneLocationOption,
} from '~/core/native/location/phoneLocation';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { LocationHistorySettings } from '~/settings/storage/LocationHistorySettings';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/**
 * Each name is both a field of the status and the option name sent to the phone, so the two must
 * stay the same.
 */
const options = [
  { name: 'ask', label: 'settings.locationAsk', hint: 'settings.locationAskAbout' },
  { name: 'share', label: 'settings.locationShare', hint: 'settings.locationShareAbout' },
  { name: 'keep', label: 'settings.locationKeep', hint: 'settings.locationKeepAbout' },
  { name: 'rough', label: 'settings.locationRough', hint: 'settings.locationRoughAbout' },
  { name: 'alerts', label: 'settings.locationAlerts', hint: 'settings.locationAlertsAbout' },
] as const;

/**
 * The order matters: the specific refusals come first, since the third test matches any other
 * reason. With no refusal recorded, sharing or keeping without background permission still gives
 * the background warning.
 */
function permissionWarning({ refused, share, keep, background }: PhoneLocationStatus): TextKey | undefined {
  if (refused === 'background') return 'settings.locationRefusedBackground';
  if (refused === 'precise') return 'settings.locationRefusedPrecise';
  if (refused) return 'settings.locationRefused';
  return (share || keep) && !background ? 'settings.locationRefusedBackground' : undefined;
}

/** Why the location options that are switched on cannot work. */
function locationWarnings(status: PhoneLocationStatus): TextKey[] {
  const permission = permissionWarning(status);
  const warnings = permission ? [permission] : [];
  // Only these three options lead to this warning. It can stand beside a permission warning, so
  // there are at most two, and their texts differ, which lets them serve as keys.
  if ((status.ask || status.share || status.keep) && !status.locationOn) warnings.push('settings.locationOff');
  return warnings;
}

/** The sites that the server may read over this phone's connection. */
function FetchSites() {
  const t = useTranslate();
  const { value: sites, change } = useSettings().fetchSites;
  // Covers both a list that has no value yet and an empty one, so the heading never stands alone.
  if (!sites?.length) return null;
  // Removing a site passes the current list on unchanged, together with the call that removes the
  // host.
  return (
    <Stack title={t('settings.fetchSites')}>
      <p className="hint">{t('settings.fetchSitesAbout')}</p>
      <List>
        {sites.map((host) => (
          <ListRow
            key={host}
            label={host}
            end={
              <Key look="link" onClick={() => change(sites, () => removeLocationFetchSite(host))}>
                {t('settings.fetchSiteRemove')}
              </Key>
            }
          />
        ))}
      </List>
    </Stack>
  );
}

/** What the phone tells the server about where it is. */
export function LocationSection() {
  const t = useTranslate();
  const { location, notifier } = useSettings();
  const { value: status, change } = location;
  // Without a status the whole section is left out, including the fetch sites and the history
  // settings.
  if (!status) return null;
  // Compares with false so that a notifier whose state is not known yet gives no warning.
  const needsNotifier = (status.share || status.keep) && notifier.value?.enabled === false;
  return (
    <Section title={t('settings.location')}>
      {options.map(({ name, label, hint }) => {
        const checked = status[name];
        // An option that the status does not have gets no switch; one that is false gets a switch
        // that is off.
        if (checked === undefined) return null;
        // Changing any option clears `refused` in the new status, so a warning from an earlier
        // attempt does not stay. The share row has a different hint when the status sets
        // backgroundStep.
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
      <LocationHistorySettings />
    </Section>
  );
}
