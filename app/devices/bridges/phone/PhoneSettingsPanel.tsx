/*
 * Loads the server's settings for the chats on this phone and saves each control's change on its
 * own. The panel passes the loaded settings to the form; a save returns the full new settings,
 * which replace the loaded ones and so feed new values to the controls. Loading also resets two
 * settings that have no control here. A change of backup target is then carried over to the
 * phone's own nightly switch, which makes the order of save first, switch second matter. Without
 * settings or backup targets, the phone's backup panel stands alone.
 */
import { useState } from 'react';
import { statusOf } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { canApplyPhoneSettings, lastAppliedPhoneSettings } from '~/core/phone/companion/settings';
import { hasLocalSettings } from '~/core/phone/sync/localServer';
import {
  fetchLocalSettings,
  type LocalSettings,
  type LocalSettingsChange,
  saveLocalSettings,
} from '~/core/phone/sync/localSettings';
import { ActionToast } from '~/devices/ActionToast';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Field } from '~/shell/ui/Field';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { MatrixCopyPanel } from './MatrixCopyPanel';
import { PhoneBackupPanel } from './PhoneBackupPanel';
import { followBackupTarget } from './phoneBackup';
import { SyncGrid } from './SyncGrid';
import {
  backupTargets,
  leavesPhoneOptions,
  phoneSettingsErrorText,
  purgedText,
  pushFailureSummary,
} from './settingsTexts';
import { usePhoneEvent } from './usePhoneEvent';

/**
 * Shown where the settings hold no number of days.
 */
const usualDays = 30;

interface DaysFieldProps {
  label: string;
  value: number | undefined;
  /**
   * The range and its explanation come from the server. The form draws the field when this entry
   * exists.
   */
  choice: NonNullable<LocalSettings['choosable']['history_days']>;
  busy: boolean;
  onSave: (days: number) => Promise<unknown>;
}

/** A number of days, rounded into its range and saved with Enter or when the box is left. */
function DaysField({ label, value = usualDays, choice, busy, onSave }: DaysFieldProps) {
  // A limit that the server leaves out doesn't restrict: the range then runs from 0 upwards
  // without end.
  const { min = 0, max = Number.POSITIVE_INFINITY, explain } = choice;
  // Undefined while the box shows the saved value.
  const [typed, setTyped] = useState<string>();

  // With a range of 7 to 365 and a saved value of 30, "12.6" is saved as 13 and "400" as 365. An
  // empty or untouched box parses to NaN, which passes through the rounding and both limits and
  // fails the finite check, so nothing is sent and the saved value shows again.
  const save = async () => {
    // Enter and leaving the box both call this, so a second call while the first save runs is
    // dropped.
    if (busy) return;
    const days = Math.min(max, Math.max(min, Math.round(Number.parseFloat(typed ?? ''))));
    if (Number.isFinite(days) && days !== value) {
      // Shows the rounded number while the save runs. Once it is over, the box goes back to
      // `value`: the new number after a success, the old one after a failure.
      setTyped(String(days));
      await onSave(days);
    }
    setTyped(undefined);
  };

  return (
    <Field
      label={label}
      hint={explain}
      type="number"
      inputMode="numeric"
      step={1}
      min={choice.min}
      max={choice.max}
      value={typed ?? value}
      waits={busy}
      onChange={(event) => setTyped(event.target.value)}
      onKeyDown={(event) => event.key === 'Enter' && void save()}
      onBlur={save}
    />
  );
}

/** Null where the companion or the server has no such settings. */
async function loadPhoneSettings(server: string, signal: AbortSignal): Promise<LocalSettings | null> {
  // The server is asked about its settings once the companion is known to be able to apply them.
  // Null leaves the form out, but the panel still offers the backup.
  if (!(await canApplyPhoneSettings()) || !(await hasLocalSettings())) return null;
  const settings = await fetchLocalSettings({ server, signal });
  const exceptions = Object.keys(settings.network_exceptions);
  // Undefined and true both count as in order here; false, or a single exception, leads to the
  // reset below.
  if (settings.apply_to_networks !== false && exceptions.length === 0) return settings;
  // No control shows these two, so a value that is still set could never be changed again.
  const cleared = Object.fromEntries(exceptions.map((network) => [network, null]));
  // If the reset can't be saved, the settings as fetched are still shown. The next load meets the
  // same values and tries again.
  return saveLocalSettings({ apply_to_networks: null, network_exceptions: cleared }, server).catch(() => settings);
}

/**
 * Reads the last applied settings again when the phone reports a change to them, and draws nothing
 * when the summary is empty.
 */
function PushFailures() {
  const applied = useLoad('applied', lastAppliedPhoneSettings);
  usePhoneEvent('mivora:phone-settings', applied.reload);
  const summary = pushFailureSummary(useTranslate(), applied.data);
  return summary && <p className="phone-warning">{summary}</p>;
}

interface SettingsFormProps {
  /** The server that keeps them. */
  server: string;
  settings: LocalSettings;
  onSaved: (settings: LocalSettings) => void;
}

function SettingsForm({ server, settings, onSaved }: SettingsFormProps) {
  const t = useTranslate();
  const action = useAction();
  const { busy } = action;
  const { choosable, leaves_phone: leaves, backup } = settings;

  // A failed save turns into an error message and ends at the check for `saved`, so the controls
  // keep their former values. After a success the new settings are handed up first, before the
  // note on purged messages and the nightly switch.
  const save = (change: LocalSettingsChange) =>
    action.run('save', async () => {
      const saved = await saveLocalSettings(change, server).catch((error) =>
        action.setError(t('bridges.settingsFailed', { why: phoneSettingsErrorText(t, error) })),
      );
      if (!saved) return;
      onSaved(saved);
      if (saved.purged) action.setNote(purgedText(t, saved.purged.messages));
      // `backup` is still the target from the render in which the save began, even though
      // `onSaved` has already passed on the new one. That makes it the "before" which the
      // comparison needs.
      if (change.backup) await followBackupTarget(backup, change.backup);
    });

  return (
    <>
      <ChoiceList
        label={t('bridges.leavesTitle')}
        value={leaves}
        options={leavesPhoneOptions(t, choosable)}
        busy={busy}
        onChange={(id) => save({ leaves_phone: id })}
      />
      {leaves === 'encrypted' && choosable.history_days && (
        <DaysField
          label={t('bridges.historyDays')}
          value={settings.history_days}
          choice={choosable.history_days}
          busy={busy}
          onSave={(days) => save({ history_days: days })}
        />
      )}
      {leaves === 'encrypted' && choosable.trash_days && (
        <DaysField
          label={t('bridges.trashDays')}
          value={settings.trash_days}
          choice={choosable.trash_days}
          busy={busy}
          onSave={(days) => save({ trash_days: days })}
        />
      )}
      {settings.matrix && <MatrixCopyPanel account={settings.matrix.user_id} wantsCopy={leaves === 'encrypted'} />}
      {choosable.backup.length > 0 && (
        <>
          <ChoiceList
            label={t('bridges.backupToTitle')}
            value={backup}
            options={backupTargets(t, choosable)}
            busy={busy}
            onChange={(id) => save({ backup: id })}
          />
          <PhoneBackupPanel dest={backup} />
        </>
      )}
      <SyncGrid networks={choosable.networks} />
      <PushFailures />
      <ActionToast of={action} />
    </>
  );
}

/** The server's settings for the chats on this phone. Where they name no backup targets, the backup has its own switch. */
export function PhoneSettingsPanel() {
  const t = useTranslate();
  const server = usePageServer();
  const load = useLoad('settings', (signal) => loadPhoneSettings(server, signal));
  const settings = load.data;
  // Waiting here keeps the backup panel from appearing and then moving into the form once the
  // settings turn out to name targets.
  if (load.loading) return null;
  // A 403 is treated as a guest's normal case: the load error is left out, while the phone's
  // backup panel still shows.
  const isGuest = statusOf(load.error) === 403;
  return (
    <>
      {!settings?.choosable.backup.length && <PhoneBackupPanel />}
      {!isGuest && <LoadState of={load} errorText={() => t('bridges.settingsLoadFailed')} />}
      {settings && <SettingsForm server={server} settings={settings} onSaved={load.setData} />}
    </>
  );
}
