import { saveSpeechDefault, setThinkingDefault } from '~/core/api/speech/speechSettings';
import { useTranslate } from '~/i18n/runtime';
import { speechLevelMenu } from '~/sessions/speechLevels';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { LanguageSection, VoiceSection } from '~/settings/speech/LanguageAndVoice';
import { Microphone } from '~/settings/speech/Microphone';
import { SpeechHere, WhenBusy } from '~/settings/speech/PhoneSpeech';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { setWebSpeakHere, useWebSpeakHere } from '~/speech/output/webSpeakHere';
import { SpeedSettings } from '~/speech/sheet/SpeedSettings';

/** Whether this browser speaks replies in place of the phone. */
function WebSpeechSection() {
  const t = useTranslate();
  const on = useWebSpeakHere();
  return (
    <Section title={t('settings.webSpeechHere')} hint={t('settings.webSpeakHereAbout')}>
      <SwitchRow label={t('settings.webSpeakHere')} checked={on} onChange={setWebSpeakHere} />
    </Section>
  );
}

/** The speech priority of the threads that have none of their own. */
function SpeechDefault() {
  const t = useTranslate();
  const { at, speechDefault } = useSettings();
  const { value, change, error } = speechDefault;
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
function Thinking() {
  const t = useTranslate();
  const { at, thinking } = useSettings();
  const { value, change, saving, error } = thinking;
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

const Speed = () => <SpeedSettings legend />;

export const speechSections: SettingsSection[] = [
  {
    id: 'check-what-i-said',
    words: [
      'settings.voiceInput',
      'settings.checkWhatISaid',
      'settings.checkWhatISaidHint',
      'settings.tidyOffer',
      'settings.tidyOfferHint',
      'settings.blockOffensive',
      'settings.blockOffensiveHint',
    ],
    Content: Microphone,
  },
  {
    id: 'speech-here',
    words: [
      'settings.speechHere',
      'settings.speakHere',
      'settings.alertSound',
      'settings.messageSound',
      'settings.toneSoundsAbout',
    ],
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    shows: ({ phoneSpeech }) => phoneSpeech.value,
    Content: SpeechHere,
  },
  {
    id: 'web-speech-here',
    words: ['settings.webSpeechHere', 'settings.webSpeakHere', 'settings.webSpeakHereAbout'],
    shows: ({ native, hasAddress }) => !native && hasAddress,
    Content: WebSpeechSection,
  },
  {
    id: 'when-busy',
    words: [
      'settings.whenBusy',
      'settings.whenBusyAbout',
      'settings.quietReplies',
      'settings.quietRepliesAbout',
      'settings.calendarHolds',
      'settings.calendarHoldsAbout',
      'settings.catchUp',
    ],
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    shows: ({ phoneSpeech: { value } }) => value?.enabled && value.calendar,
    Content: WhenBusy,
  },
  {
    id: 'speech-default',
    followsChoice: true,
    words: ['settings.speechDefault', 'settings.speechDefaultServerWide'],
    needs: ({ speechDefault }) => [speechDefault.load],
    shows: ({ speechDefault: { value }, advanced, hash }) =>
      value?.level && (advanced || value.set || hash === '#speech-default'),
    Content: SpeechDefault,
  },
  {
    id: 'thinking',
    followsChoice: true,
    words: ['thread.thinkingSpeech', 'settings.thinkingSpeechDefault', 'settings.thinkingSpeechDefaultNote'],
    needs: ({ thinking }) => [thinking.load],
    shows: ({ thinking }) => thinking.value,
    Content: Thinking,
  },
  {
    id: 'speed-reset',
    words: ['speech.speed', 'speech.speedReset', 'speech.speedResetNote'],
    Content: Speed,
  },
  {
    id: 'language',
    followsChoice: true,
    words: ['settings.language', 'settings.languageHint', 'settings.localeHint'],
    needs: ({ language }) => [language.load],
    shows: ({ language }) => language.value,
    Content: LanguageSection,
  },
  {
    id: 'voice',
    words: ['settings.voice', 'settings.madeOn', 'settings.voiceModePhone', 'settings.voiceModeServer'],
    needs: ({ voice }) => [voice.load],
    shows: ({ voice }) => voice.value?.can_phone,
    Content: VoiceSection,
  },
];
