/*
 * Provides two settings sections: switches that belong to this device, and the times for which the
 * server keeps stored data. The switches read and write device state directly through hooks and
 * setters. The retention rows start from the storage settings loaded by the page, save each choice
 * to the current server and take over the value it answers with. The exported list at the end
 * tells the settings page when to show each section and which texts belong to it.
 */
import { useState } from 'react';
import { fetchStorageSettings, type StorageSettings, setStorageKeep, useWithKeeps } from '~/core/api/settings/settings';
import { isNative } from '~/core/device/bridge';
import {
  setAdvancedMode,
  setAudioMode,
  setShowIgnoredFiles,
  useAdvancedMode,
  useAudioMode,
  useShowIgnoredFiles,
} from '~/core/device/switches';
import { unlessRefused } from '~/core/model/apiError';
import { setInspectable, useInspectable } from '~/core/native/shell/shellVersion';
import { formatSentence } from '~/i18n/formatSentence';
import { useSaved } from '~/lib/async/useSaved';
import { own } from '~/lib/data/records';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { lastRunText, retentionKeys, retentionOptions, retentionTexts, type StorageKeep } from './retention';

const advancedTexts = [
  'settings.advanced',
  'settings.advancedHint',
  'settings.audioMode',
  'settings.audioModeHint',
  'nav.audioMode',
  'settings.hiddenFiles',
  'settings.hiddenFilesHint',
  'settings.inspectable',
  'settings.inspectableHint',
] as const;

/** The switches of this device that most people never need. */
function Advanced() {
  const t = useTexts(advancedTexts);
  const advanced = useAdvancedMode();
  const audioMode = useAudioMode();
  const showsIgnored = useShowIgnoredFiles();
  const inspectable = useInspectable();
  // The audio mode link depends only on its own switch, whereas the last two switches also need
  // advanced mode, and the last one the native app as well. Turning advanced mode off hides those
  // two rows but does not reset them here.
  return (
    <Section title={t('settings.advanced')}>
      <SwitchRow
        label={t('settings.advanced')}
        hint={t('settings.advancedHint')}
        checked={advanced}
        onChange={setAdvancedMode}
      />
      <SwitchRow
        label={t('settings.audioMode')}
        hint={t('settings.audioModeHint')}
        checked={audioMode}
        onChange={setAudioMode}
      />
      {audioMode && <LinkRow to="/audio-mode" label={t('nav.audioMode')} />}
      {advanced && (
        <SwitchRow
          label={t('settings.hiddenFiles')}
          hint={t('settings.hiddenFilesHint')}
          checked={showsIgnored}
          onChange={setShowIgnoredFiles}
        />
      )}
      {advanced && isNative() && (
        <SwitchRow
          label={t('settings.inspectable')}
          hint={t('settings.inspectableHint')}
          checked={inspectable}
          onChange={setInspectable}
        />
      )}
    </Section>
  );
}

/**
 * The retention texts are included because lastRunText and retentionOptions are handed the
 * translator made from this list.
 */
const storageTexts = [
  'settings.storage',
  'storage.jobs',
  'storage.skipped',
  'settings.storageHint',
  ...retentionTexts,
] as const;

function KeepRow({ keep }: { keep: StorageKeep }) {
  const t = useTexts(storageTexts);
  const { current: server } = useSettings();
  // Holds the chosen number of days in three parts: the loaded value, how to save a new one, and
  // how to read the stored one back. The last finds this row by its key in freshly fetched
  // settings, and gives undefined if the server no longer lists it.
  const days = useSaved(
    keep.days,
    async (chosen) => {
      // Choosing the default sends the word and not the number: with a default of 30, choosing 30
      // sends 'default' and choosing 90 sends 90.
      const saved = await setStorageKeep(keep.key, chosen === keep.default ? 'default' : chosen, { server });
      // Only undefined falls back to the user's choice. Any other answer, even 0 or null, is what
      // the row shows.
      return saved === undefined ? chosen : saved;
    },
    unlessRefused(async () => (await fetchStorageSettings({ server })).keeps.find(({ key }) => key === keep.key)?.days),
  );
  // A key without known texts still gets a usable row: the raw key becomes its label, and the hint
  // is just the last run.
  const texts = own(retentionKeys, keep.key);
  const lastRun = lastRunText(t, keep.last_run);
  // The options are built from the present value instead of the loaded one, since the two differ
  // after a change.
  return (
    <SelectRow
      label={texts ? t(texts.label) : keep.key}
      hint={texts ? `${t(texts.hint)} ${lastRun}` : lastRun}
      value={days.value}
      options={retentionOptions(t, { ...keep, days: days.value })}
      error={days.error}
      onChange={days.set}
    />
  );
}

function Jobs({ jobs }: Pick<StorageSettings, 'jobs'>) {
  const t = useTexts(storageTexts);
  // Closed at first, and the paragraphs are rendered only while open. A job that was skipped gives
  // the reason in place of its last run.
  const [open, setOpen] = useState(false);
  return (
    <List>
      <ListRow label={t('storage.jobs', { count: jobs.length })} expanded={open} onClick={() => setOpen(!open)}>
        {open &&
          jobs.map(({ name, what, skip, last_run }) => (
            <p key={name} className="hint">
              <b>{name}</b>:{' '}
              {formatSentence(what, skip ? t('storage.skipped', { why: skip }) : lastRunText(t, last_run))}
            </p>
          ))}
      </ListRow>
    </List>
  );
}

/** How long the server keeps what its nightly clean-up removes. */
function StorageRetention() {
  const t = useTexts(storageTexts);
  const { current: server, storage } = useSettings();
  const settings = useWithKeeps(server, storage.data);
  // Nothing is rendered until there are settings, and an empty job list leaves out just the jobs
  // row.
  if (!settings) return null;
  return (
    <Section title={t('settings.storage')} hint={t('settings.storageHint')}>
      {settings.keeps.map((keep) => (
        <KeepRow key={keep.key} keep={keep} />
      ))}
      {settings.jobs.length > 0 && <Jobs jobs={settings.jobs} />}
    </Section>
  );
}

export const advancedSections: SettingsSection[] = [
  {
    id: 'advanced',
    words: advancedTexts,
    Content: Advanced,
  },
  {
    id: 'storage',
    words: storageTexts,
    // The load itself is what the section needs, while its data decides whether it is shown, in
    // line with StorageRetention, which renders nothing without settings.
    needs: ({ storage }) => [storage],
    shows: ({ storage }) => storage.data,
    described: ({ storage }) => storage.data,
    Content: StorageRetention,
  },
];
