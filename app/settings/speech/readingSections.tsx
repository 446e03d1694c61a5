/*
 * Holds separate sections about how replies are read aloud: speech in this browser, the default
 * speech level, the reading of thinking, and the speed. The browser switch uses its own hook and
 * setter, whereas the level and the thinking switch take their value and change function from the
 * settings context. Both of those pass on the context's "at" when they save.
 */
import { saveSpeechDefault, setThinkingDefault } from '~/core/api/speech/speechSettings';
import { useTranslate } from '~/i18n/runtime';
import { speechLevelMenu } from '~/sessions/speechLevels';
import { useSettings } from '~/settings/page/state/settingsContext';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { setWebSpeakHere, useWebSpeakHere } from '~/speech/output/webSpeakHere';
import { SpeedSettings } from '~/speech/sheet/speed/SpeedSettings';

/** Whether this browser speaks replies in place of the phone. */
export function WebSpeechSection() {
  const t = useTranslate();
  const on = useWebSpeakHere();
  return (
    <Section title={t('settings.webSpeechHere')} hint={t('settings.webSpeakHereAbout')}>
      <SwitchRow label={t('settings.webSpeakHere')} checked={on} onChange={setWebSpeakHere} />
    </Section>
  );
}

/** The speech priority of the threads that have none of their own. */
export function SpeechDefault() {
  const t = useTranslate();
  const { at, speechDefault } = useSettings();
  const { value, change, error } = speechDefault;
  // Drawn even before a value has arrived, with no level selected. A pick is handed to change as
  // the new value along with the request. Inside the options, "at" is the position in the menu and
  // hides the outer one, so the first entry reads "1." and its label; the save uses the outer
  // "at".
  return (
    <Section title={t('settings.speechDefault')} hint={t('settings.speechDefaultServerWide')}>
      <ChoiceList
        hideLabel
        label={t('settings.speechDefault')}
        value={value?.level}
        error={error}
        onChange={(level) => change({ level, set: true }, () => saveSpeechDefault(level, { at }))}
        options={speechLevelMenu.map(({ level, label, note }, at) => ({
          value: level,
          label: `${at + 1}. ${t(label)}`,
          hint: t(note),
        }))}
      />
    </Section>
  );
}

/** Whether an agent's thinking is read aloud. The switch moves with the server's answer. */
export function Thinking() {
  const t = useTranslate();
  const { at, thinking } = useSettings();
  const { value, change, saving, error } = thinking;
  // Unlike the level list above, a switch has no way to show an unknown value, so the section
  // waits for one.
  if (!value) return null;
  return (
    <Section title={t('thread.thinkingSpeech')} hint={t('settings.thinkingSpeechDefaultNote')}>
      <SwitchRow
        label={t('settings.thinkingSpeechDefault')}
        checked={value.enabled}
        busy={saving}
        error={error}
        onChange={(on) => change(value, () => setThinkingDefault(on, { at }))}
      />
    </Section>
  );
}

export const Speed = () => <SpeedSettings legend />;
