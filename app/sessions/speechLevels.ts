import type { TextKey, Translate } from '~/i18n/runtime';

interface SpeechLevel {
  level: string;
  label: TextKey;
  note: TextKey;
  /** The badge for a thread set to this level; defaults to the label. */
  badge?: TextKey;
}

/** The speech priority levels in menu order, the highest first. */
export const speechLevelMenu = [
  {
    level: 'interrupt',
    label: 'thread.speechInterrupt',
    note: 'thread.speechInterruptNote',
    badge: 'thread.speechInterruptBadge',
  },
  { level: 'auto', label: 'thread.speechAuto', note: 'thread.speechAutoNote', badge: 'thread.speechAutoBadge' },
  { level: 'pocket', label: 'thread.speechPocket', note: 'thread.speechPocketNote' },
  { level: 'normal', label: 'thread.speechNormal', note: 'thread.speechNormalNote' },
  { level: 'quiet', label: 'thread.speechQuiet', note: 'thread.speechQuietNote', badge: 'thread.speechQuietBadge' },
] as const satisfies SpeechLevel[];

/** What a speech level is called. One that only the server knows keeps its own word. */
export function speechLevelName(t: Translate, level: string): string {
  const entry = speechLevelMenu.find((one) => one.level === level);
  return entry ? t(entry.label) : level;
}

/** The badge text of a thread that has its own level. */
export function speechBadgeKey(level: string): TextKey | undefined {
  const entry: SpeechLevel | undefined = speechLevelMenu.find((one) => one.level === level);
  return entry?.badge ?? entry?.label;
}
