/*
 * Shows the switches that hold replies back, and a key that starts catching up on what waits. The
 * phone's speech status and the catch-up action both come from the shared settings context. Each
 * switch hands the present status to change together with the call to the phone, while the
 * catch-up key reports its progress and result through the action's note.
 */
import { startCatchup } from '~/core/api/speech/speech';
import { setQuietReplies, setSpeechCalendar } from '~/core/native/speech/speech';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

function CatchUp() {
  const t = useTranslate();
  const action = useSettings().catchUp;
  const catchUp = () => {
    // Set before the request so that there is something to read while it runs; either outcome
    // below replaces it.
    action.setNote(t('settings.catchingUp'));
    // The second handler turns a failed request into a translated error, so the promise given to
    // run fulfils in that case too. A count of 3 gives the caught-up text with its number, 0 the
    // text that nothing was waiting.
    return startCatchup().then(
      ({ items }) =>
        action.setNote(items > 0 ? t('settings.caughtUp', { n: formatNumber(items) }) : t('settings.nothingWaiting')),
      () => action.setError(t('settings.catchUpFailed')),
    );
  };
  return (
    <Keys>
      <Key busy={action.busy} onClick={() => action.run('catch up', catchUp)}>
        {t('settings.catchUp')}
      </Key>
      <ActionNote of={action} />
    </Keys>
  );
}

/** When replies wait instead of being spoken. The switches move with the phone's answer: it may ask for a permission. */
export function WhenBusy() {
  const t = useTranslate();
  const { value: status, change } = useSettings().phoneSpeech;
  if (!status) return null;
  // The quiet switch is left out only when the status lacks that field; a value of false still
  // shows it, switched off. A denied calendar also reads as off, but with a different hint.
  return (
    <Section title={t('settings.whenBusy')}>
      <p className="hint">{t('settings.whenBusyAbout')}</p>
      {status.quietReplies !== undefined && (
        <SwitchRow
          label={t('settings.quietReplies')}
          hint={t('settings.quietRepliesAbout')}
          checked={status.quietReplies}
          onChange={(on) => change(status, () => setQuietReplies(on))}
        />
      )}
      <SwitchRow
        label={t('settings.calendarHolds')}
        hint={t(status.calendar === 'denied' ? 'settings.calendarDenied' : 'settings.calendarHoldsAbout')}
        checked={status.calendar === 'on'}
        onChange={(on) => change(status, () => setSpeechCalendar(on))}
      />
      <Stack>
        <CatchUp />
      </Stack>
    </Section>
  );
}
