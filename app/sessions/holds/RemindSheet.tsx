/*
 * Offers the times at which a thread can come back: the choices from `snoozeChoices`, then a
 * custom duration or date. Both paths end in the same `onPick` with a time in seconds, and the
 * menu adds an item that sends false while a reminder is set. The sheet keeps no state of its own;
 * `current` and the server's clock decide what it shows.
 */
import type { Reminder } from '~/core/model/sessionRow';
import { backMarkLabel } from '~/core/sessions/holds/holdLabels';
import { type SnoozeKey, snoozeChoices } from '~/core/sessions/holds/snooze';
import { formatSentence } from '~/i18n/formatSentence';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { CustomTimePicker } from './CustomTimePicker';
import { useServerTicker } from './useServerTicker';

/**
 * Keyed by `SnoozeKey`, so a new key in `snoozeChoices` does not compile until it has a label
 * here.
 */
const choiceLabels = {
  hour: 'thread.remindHour',
  evening: 'thread.remindEvening',
  tomorrow: 'thread.remindTomorrow',
  monday: 'thread.remindMonday',
} as const satisfies Record<SnoozeKey, TextKey>;

interface RemindSheetProps {
  title: string;
  current: Reminder | null;
  /** Where the thread is. Absent for threads of several servers. */
  server?: string;
  /** A time in seconds; false cancels the reminder. */
  onPick: (at: number | false) => void;
  onClose: () => void;
}

/** Asks when a thread should come back as unread. */
export function RemindSheet({ title, current, server, onPick, onClose }: RemindSheetProps) {
  const t = useTranslate();
  // The menu and the custom picker share this one value, so both count from the same moment. It is
  // the server's time and not the phone's, which may differ.
  const now = useServerTicker(server);
  const label = t('thread.remindTitle');
  return (
    <ChoiceSheet label={label} title={title} onClose={onClose}>
      <p className="hint">
        {current && <strong>{formatSentence(backMarkLabel(t, current))}</strong>} {t('thread.remindNote')}
      </p>
      <ChoiceMenu label={label}>
        {snoozeChoices(now).map(({ key, at }) => (
          <MenuItem key={key} onClick={() => onPick(at)}>
            {t(choiceLabels[key])}
          </MenuItem>
        ))}
        {current && (
          <MenuItem className="choice-off" onClick={() => onPick(false)}>
            {t('thread.remindCancel')}
          </MenuItem>
        )}
      </ChoiceMenu>
      <CustomTimePicker
        now={now}
        forLabel="thread.remindIn"
        atLabel="thread.remindAtLabel"
        go="thread.remindGo"
        endText="thread.remindEnd"
        onPick={onPick}
      />
    </ChoiceSheet>
  );
}
