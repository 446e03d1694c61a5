import type { StorageSettings } from '~/core/api/settings/settings';
import { formatDayTime } from '~/i18n/runtime';
import { mergeUnique } from '~/lib/data/lists';
import type { TextsOf } from '~/settings/page/texts';

export type StorageKeep = StorageSettings['keeps'][number];

/** In days; null is for ever. */
const retentionChoices = [null, 1, 3, 7, 14, 30, 90, 180, 365, 730];

export const daysTexts = ['storage.forever', 'storage.year', 'storage.years', 'storage.day', 'storage.days'] as const;

/** What the rows say that choose how long something is kept. */
export const retentionTexts = [
  'storage.clips',
  'storage.clipsHint',
  'storage.musicLog',
  'storage.musicLogHint',
  'storage.history',
  'storage.historyHint',
  'storage.default',
  'storage.notRun',
  'storage.lastRan',
  'storage.lastFailed',
  ...daysTexts,
] as const;

type RetentionText = (typeof retentionTexts)[number];

/** The kinds of data that have a name here. */
export const retentionKeys: Record<string, { label: RetentionText; hint: RetentionText }> = {
  clips: { label: 'storage.clips', hint: 'storage.clipsHint' },
  music_log: { label: 'storage.musicLog', hint: 'storage.musicLogHint' },
  history: { label: 'storage.history', hint: 'storage.historyHint' },
};

/** A keeping time in words. */
export function daysLabel(t: TextsOf<(typeof daysTexts)[number]>, days: number | null): string {
  if (days === null) return t('storage.forever');
  if (days === 365) return t('storage.year');
  if (days > 365 && days % 365 === 0) return t('storage.years', { n: days / 365 });
  return days === 1 ? t('storage.day') : t('storage.days', { n: days });
}

/** The times on offer for one kind of data, shortest first. The present one is always among them. */
export function retentionOptions(t: TextsOf<RetentionText>, keep: StorageKeep) {
  const { min = 0, max = Infinity, forever } = keep;
  const allowed = retentionChoices.filter((days) => (days === null ? forever : days >= min && days <= max));
  return mergeUnique(allowed, [keep.days])
    .sort((one, other) => (one ?? Infinity) - (other ?? Infinity))
    .map((days) => {
      const label = daysLabel(t, days);
      return { value: days, label: days === keep.default ? t('storage.default', { value: label }) : label };
    });
}

/** When a clean-up last ran, and how it went. */
export function lastRunText(t: TextsOf<RetentionText>, run: StorageKeep['last_run']): string {
  if (!run?.at) return t('storage.notRun');
  return t(run.ok ? 'storage.lastRan' : 'storage.lastFailed', { when: formatDayTime(run.at) });
}
