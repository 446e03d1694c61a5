/*
 * Lets the user set how long location history is kept and delete today's part or all of it. The
 * retention goes through the shared settings, while deletion is a local action with its own note
 * and error. A deletion takes two steps: a key stores what is being asked, which swaps the keys
 * for a question, and only confirming it sends the request.
 */
import { useState } from 'react';
import { forgetHistory, saveHistoryKeep } from '~/core/api/settings/locationHistory';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { localDay } from '~/lib/localDay';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { daysLabel } from './retention';

/**
 * The keys of this table are also the values that the asking state can take, so each has both a
 * label and a question.
 */
const forgetTexts = {
  today: { label: 'settings.historyForgetToday', question: 'settings.historyForgetTodayAsk' },
  all: { label: 'settings.historyForgetAll', question: 'settings.historyForgetAllAsk' },
} as const;

/** How long the server keeps the places where the user has been, and two ways to forget them now. */
export function LocationHistorySettings() {
  const t = useTranslate();
  const { value, change, error } = useSettings().locationHistory;
  const [asking, setAsking] = useState<keyof typeof forgetTexts>();
  const action = useAction();
  // This is about settings that have not arrived; a null keep_days inside them is a real value and
  // means forever.
  if (!value) return null;

  const options = [
    { value: 30, label: t('settings.historyKeep30') },
    { value: 90, label: t('settings.historyKeep90') },
    { value: 365, label: t('settings.historyKeep365') },
    { value: null, label: t('settings.historyKeepForever') },
  ];
  const days = value.keep_days;
  // Keeps the select from lacking its current value. A server set to 45 days gets an extra first
  // option for 45, while 90 or null is already listed and adds nothing.
  const unlisted = options.some((option) => option.value === days) ? [] : [{ value: days, label: daysLabel(t, days) }];

  const keep = (chosen: number | null) => {
    // Clears the message of an earlier deletion, which would otherwise stay on screen beside the
    // new choice.
    action.setNote();
    change({ keep_days: chosen }, () => saveHistoryKeep(chosen));
  };
  const forget = () => {
    // Closes the question at once. The request below still sees the old answer, because "asking"
    // is a constant of this render and does not change with the state.
    setAsking(undefined);
    void action.run('forget', async () => {
      // Today is the day by the device's local calendar. If the request fails, the success note
      // below is skipped.
      await forgetHistory(asking === 'all' ? { all: true } : { day: localDay(new Date()) });
      action.setNote(t('settings.historyForgot'));
    });
  };

  return (
    <Stack>
      <SelectRow
        label={t('settings.historyKeepFor')}
        hint={t('settings.historyKeepAbout')}
        value={days}
        options={[...unlisted, ...options]}
        error={error && t('settings.historyFailed')}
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
      {action.error && <Note failed>{t('settings.historyFailed')}</Note>}
    </Stack>
  );
}
