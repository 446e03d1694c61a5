/*
 * Lists the speech sections of the settings, with the small components that only this list uses.
 * Each entry gives the texts of a section and the component that draws it; some add what must load
 * and a test for whether to show. The components read the same shared settings as those tests, so
 * a section and its test judge by one value. Server defaults are saved by handing change both the
 * new value and the request that sends it.
 */
import { saveSpeechDefault, setThinkingDefault } from '~/core/api/speech/speechSettings';
import { speechLevelMenu } from '~/sessions/speechLevels';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { LanguageSection, languageTexts, VoiceSection, voiceTexts } from '~/settings/speech/LanguageAndVoice';
import { Microphone, microphoneTexts } from '~/settings/speech/Microphone';
import { SpeechHere, speechHereTexts, WhenBusy, whenBusyTexts } from '~/settings/speech/PhoneSpeech';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { setWebSpeakHere, useWebSpeakHere } from '~/speech/output/webSpeakHere';
import { SpeedSettings } from '~/speech/sheet/SpeedSettings';

const webSpeechTexts = ['settings.webSpeechHere', 'settings.webSpeakHereAbout', 'settings.webSpeakHere'] as const;

/** Whether this browser speaks replies in place of the phone. */
function WebSpeechSection() {
  const t = useTexts(webSpeechTexts);
  const on = useWebSpeakHere();
  return (
    <Section title={t('settings.webSpeechHere')} hint={t('settings.webSpeakHereAbout')}>
      <SwitchRow label={t('settings.webSpeakHere')} checked={on} onChange={setWebSpeakHere} />
    </Section>
  );
}

/**
 * Labels and notes come straight from the level menu, so a level added there brings its texts
 * along.
 */
const speechDefaultTexts = [
  'settings.speechDefault',
  'settings.speechDefaultServerWide',
  ...speechLevelMenu.flatMap(({ label, note }) => [label, note]),
] as const;

/** The speech priority of the threads that have none of their own. */
function SpeechDefault() {
  const t = useTexts(speechDefaultTexts);
  const { chosen, speechDefault } = useSettings();
  // A picked level goes into the value with set as true, and the show test of this section keeps a
  // set level on view without advanced mode. Options are numbered from 1 by their place in the
  // menu, so reordering it renumbers them.
  const { value, change, error } = speechDefault;
  return (
    <Section title={t('settings.speechDefault')} hint={t('settings.speechDefaultServerWide')}>
      <ChoiceList
        hideLabel
        label={t('settings.speechDefault')}
        value={value?.level}
        error={error}
        onChange={(level) => change({ level, set: true }, () => saveSpeechDefault(level, { server: chosen }))}
        options={speechLevelMenu.map(({ level, label, note }, at) => ({
          value: level,
          label: `${at + 1}. ${t(label)}`,
          hint: t(note),
        }))}
      />
    </Section>
  );
}

const thinkingTexts = [
  'thread.thinkingSpeech',
  'settings.thinkingSpeechDefaultNote',
  'settings.thinkingSpeechDefault',
] as const;

/** Whether an agent's thinking is read aloud. */
function Thinking() {
  const t = useTexts(thinkingTexts);
  const { chosen, thinking } = useSettings();
  const { value, change, error } = thinking;
  // The switch needs the enabled flag, and its change spreads the old value, so nothing can be
  // drawn before there is one.
  if (!value) return null;
  return (
    <Section title={t('thread.thinkingSpeech')} hint={t('settings.thinkingSpeechDefaultNote')}>
      <SwitchRow
        label={t('settings.thinkingSpeechDefault')}
        checked={value.enabled}
        error={error}
        onChange={(on) => change({ ...value, enabled: on }, () => setThinkingDefault(on, { server: chosen }))}
      />
    </Section>
  );
}

/**
 * An entry holds a component and not an element, so the legend prop is fixed here.
 */
const Speed = () => <SpeedSettings legend />;

/**
 * The entries with followsChoice are those whose components save to the chosen server. The voice
 * entry goes without it, and VoiceSection saves to the current one.
 */
export const speechSections: SettingsSection[] = [
  {
    id: 'check-what-i-said',
    words: microphoneTexts,
    Content: Microphone,
  },
  {
    id: 'speech-here',
    words: speechHereTexts,
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    // The test is for a status, not for speech being on: the switch that turns it on is in this
    // section.
    shows: ({ phoneSpeech }) => phoneSpeech.value,
    Content: SpeechHere,
  },
  {
    id: 'web-speech-here',
    words: webSpeechTexts,
    shows: ({ native, pairing }) => !native && pairing,
    Content: WebSpeechSection,
  },
  {
    id: 'when-busy',
    words: whenBusyTexts,
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    // A calendar state of "denied" is a filled string and passes, which lets WhenBusy explain the
    // refusal. With speech off the section goes away.
    shows: ({ phoneSpeech: { value } }) => value?.enabled && value.calendar,
    Content: WhenBusy,
  },
  {
    id: 'speech-default',
    followsChoice: true,
    words: speechDefaultTexts,
    needs: ({ speechDefault }) => [speechDefault.load],
    // A level must be known, and then one reason is enough. With advanced mode off and a level
    // that was never set, only the hash of this section brings it up.
    shows: ({ speechDefault: { value }, advanced, hash }) =>
      value?.level && (advanced || value.set || hash === '#speech-default'),
    Content: SpeechDefault,
  },
  {
    id: 'thinking',
    followsChoice: true,
    words: thinkingTexts,
    needs: ({ thinking }) => [thinking.load],
    // The value is an object, so the section stays when thinking is switched off.
    shows: ({ thinking }) => thinking.value,
    Content: Thinking,
  },
  {
    id: 'speed-reset',
    words: [
      'speech.speed',
      'speech.speedReset',
      'speech.speedResetNote',
      'speech.speedScope',
      'speech.speedScopeAll',
      'speech.speedScopeThis',
      'speech.speedScopeThread',
      'speech.speedScopeThreadShort',
      'speech.speedScopeReply',
      'speech.speedScopeReplyShort',
      'speech.speedScopeNote',
      'speech.speedStart',
      'speech.speedBreak',
      'speech.speedBreakMin',
      'speech.speedBreakNever',
      'speech.speedSteps',
      'speech.speedStepsLadder',
      'speech.speedStepsNote',
    ],
    Content: Speed,
  },
  {
    id: 'language',
    followsChoice: true,
    words: languageTexts,
    needs: ({ language }) => [language.load],
    shows: ({ language }) => language.value,
    Content: LanguageSection,
  },
  {
    id: 'voice',
    words: voiceTexts,
    needs: ({ voice }) => [voice.load],
    shows: ({ voice }) => voice.value?.can_phone,
    described: ({ voice }) => voice.value?.voices,
    Content: VoiceSection,
  },
];
