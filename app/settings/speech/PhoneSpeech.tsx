/*
 * Draws two sections that share one speech status of the phone: one for speaking here and its
 * sounds, one for holding replies back. Their changes go through the same change function, which
 * gets a status and the call to the phone. The switch for speech passes on a status with the new
 * state, while the others pass the present one. Catching up is a request to the server and reports
 * through its own action.
 */
import { startCatchup } from '~/core/api/speech/speech';
import {
  clearToneSound,
  openQuietAccess,
  pickToneSound,
  type SpeechStatus,
  setPhoneSpeech,
  setQuietReplies,
  setSpeechCalendar,
} from '~/core/native/speech/speech';
import { formatNumber, translate } from '~/i18n/runtime';
import { ErrorLine, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { type TextsOf, useTexts } from '~/settings/page/texts';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

export const speechHereTexts = [
  'settings.speechHere',
  'settings.alertSound',
  'settings.messageSound',
  'settings.speechOff',
  'settings.speechStarting',
  'settings.speechListening',
  'settings.speechListeningNoMic',
  'settings.toneSoundsAbout',
  'settings.speakHere',
  'settings.quietAccess',
  'settings.allowQuietAccess',
  'settings.toneSoundOwn',
  'settings.toneSoundPick',
  'settings.toneSoundUseOwn',
] as const;

/**
 * Each kind is also the key of its sound in toneSounds, and the name that the phone is given to
 * pick or clear it.
 */
const tones = [
  { kind: 'alert', label: 'settings.alertSound' },
  { kind: 'people', label: 'settings.messageSound' },
] as const;

/**
 * Goes through the stages in order: off, then on without an address, then listening. The order
 * matters, as a later test takes the earlier ones for granted.
 */
function statusText(
  t: TextsOf<(typeof speechHereTexts)[number]>,
  { enabled, listening, watchingMic, port }: SpeechStatus,
): string {
  // A port that isn't known becomes an empty text, not the word "undefined".
  if (!enabled) return t('settings.speechOff', { port: String(port ?? '') });
  if (!listening) return t('settings.speechStarting');
  // listening is the address itself and not a flag, so it can go into the text.
  return t(watchingMic ? 'settings.speechListening' : 'settings.speechListeningNoMic', { address: listening });
}

/** Whether this phone speaks replies, and the sounds that it plays before alerts and messages. */
export function SpeechHere() {
  const t = useTexts(speechHereTexts);
  const { value: status, change, error } = useSettings().phoneSpeech;
  if (!status) return null;
  // With speech off this is undefined, which removes the sound rows and the hint about them
  // together.
  const sounds = status.enabled ? status.toneSounds : undefined;
  // The note on quiet access needs a plain false: when the phone doesn't report it, nothing is
  // asked for. A tone without a sound of its own choosing shows the text for the built-in one, and
  // has no key to go back to it.
  return (
    <Section title={t('settings.speechHere')} hint={sounds && t('settings.toneSoundsAbout')}>
      <SwitchRow
        label={t('settings.speakHere')}
        hint={statusText(t, status)}
        checked={status.enabled}
        onChange={(enabled) => change({ ...status, enabled }, () => setPhoneSpeech(enabled))}
      />
      {status.enabled && status.quietAccess === false && (
        <Stack>
          <p className="hint">{t('settings.quietAccess')}</p>
          <Key look="link" onClick={openQuietAccess}>
            {t('settings.allowQuietAccess')}
          </Key>
        </Stack>
      )}
      {sounds &&
        tones.map(({ kind, label }) => (
          <Stack key={kind}>
            <p>
              {translate('common.labelled', { label: t(label), value: sounds[kind] || t('settings.toneSoundOwn') })}
            </p>
            <Keys>
              <Key onClick={() => change(status, () => pickToneSound(kind, t(label)), kind)}>
                {t('settings.toneSoundPick')}
              </Key>
              {sounds[kind] && (
                <Key onClick={() => change(status, () => clearToneSound(kind), kind)}>
                  {t('settings.toneSoundUseOwn')}
                </Key>
              )}
            </Keys>
          </Stack>
        ))}
      {/* Right above the next section, which changes the same status. */}
      <ErrorLine text={error} />
    </Section>
  );
}

export const whenBusyTexts = [
  'settings.whenBusy',
  'settings.catchingUp',
  'settings.caughtUp',
  'settings.nothingWaiting',
  'settings.catchUpFailed',
  'settings.catchUp',
  'settings.whenBusyAbout',
  'settings.quietReplies',
  'settings.quietRepliesAbout',
  'settings.calendarHolds',
  'settings.calendarDenied',
  'settings.calendarHoldsAbout',
] as const;

/**
 * The action comes from the shared settings and not from a hook in this component, so its note is
 * not part of the state here.
 */
function CatchUp() {
  const t = useTexts(whenBusyTexts);
  const { current: server, catchUp: action } = useSettings();
  const catchUp = () => {
    // Set before the request, so that the user sees progress at once.
    action.setNote(t('settings.catchingUp'));
    // The second handler covers a failed request and settles the promise, so action.run gets no
    // rejection from it.
    return startCatchup(server).then(
      ({ items }) => {
        // Without a count there is no result to tell, and the note about catching up stays.
        if (items === undefined) return;
        // Three items give the text with the number 3, and zero gives the one that nothing was
        // waiting.
        action.setNote(items > 0 ? t('settings.caughtUp', { n: formatNumber(items) }) : t('settings.nothingWaiting'));
      },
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
  const t = useTexts(whenBusyTexts);
  const { value: status, change } = useSettings().phoneSpeech;
  // The switches and their hints all read the status, so there is nothing to draw without one.
  if (!status) return null;
  // A phone that doesn't report quietReplies gets no switch for it, while false shows one that is
  // off. The calendar has more than two states: only "on" moves its switch, and "denied" leaves it
  // off with a hint that says why.
  return (
    <Section title={t('settings.whenBusy')}>
      <p className="hint">{t('settings.whenBusyAbout')}</p>
      {status.quietReplies !== undefined && (
        <SwitchRow
          label={t('settings.quietReplies')}
          hint={t('settings.quietRepliesAbout')}
          checked={status.quietReplies}
          onChange={(on) => change(status, () => setQuietReplies(on), 'quietReplies')}
        />
      )}
      <SwitchRow
        label={t('settings.calendarHolds')}
        hint={t(status.calendar === 'denied' ? 'settings.calendarDenied' : 'settings.calendarHoldsAbout')}
        checked={status.calendar === 'on'}
        onChange={(on) => change(status, () => setSpeechCalendar(on), 'calendar')}
      />
      <Stack>
        <CatchUp />
      </Stack>
    </Section>
  );
}
