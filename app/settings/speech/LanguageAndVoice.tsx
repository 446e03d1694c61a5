/*
 * Draws the language section and the voice section of the settings. Both read a shared settings
 * value and hand its change function the next value together with the request that saves it. The
 * language goes to the chosen server and may then be taken over by the app, while the voice goes
 * to the current server. Either section draws nothing until its value is there.
 */
import { setServerLanguage, setServerLocale } from '~/core/api/settings/settings';
import { setSpeechVoice, type Voice } from '~/core/api/speech/voices';
import { useAdvancedMode } from '~/core/device/switches';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { accentName } from '~/i18n/languageNames';
import { type Language, languageTags, normalizeLanguage } from '~/i18n/languages';
import { loadOtherLanguages, useLanguage, useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { takeLanguageFrom } from '~/shell/start/serverLanguage';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { isEdgeVoice, providerName, voiceLocaleName } from '~/speech/voices/voiceNames';
import { languageChoices, localeFor, voiceForMode } from './speechRules';

export const languageTexts = [
  'settings.language',
  'settings.serverWide',
  'settings.localeHint',
  'settings.languageHint',
] as const;

/** The language of the app and of replies. */
export function LanguageSection() {
  const t = useTexts(languageTexts);
  const appLanguage = useLanguage();
  const advanced = useAdvancedMode();
  const { chosen, server, language, voice } = useSettings();
  const severalServers = useServersInUse().length > 1;
  const { value: settings, change, error } = language;
  // This return has to stay below the hooks, which React needs in the same order at each render.
  if (!settings) return null;

  // The app may have its language from another server. Then this one's shows by its name, which is no option: any language
  // can be picked, also the one that the server has already, and the app takes it.
  const isOwn = server !== null || normalizeLanguage(settings.language) === appLanguage;

  // Handles a pick in one of two ways: the app alone takes over the language, or the server saves
  // it first.
  const choose = (code: string) => {
    // The server has this language already, so there is nothing to save. For example, with the app
    // in English and the server at "de", picking "de" only moves the app.
    if (!isOwn && code === settings.language) return takeLanguageFrom(chosen, code);
    // Where a locale is found for the code, it is sent in place of the bare language.
    const locale = localeFor(settings, code);
    const send = async () => {
      const saved = await (locale
        ? setServerLocale(locale, { server: chosen })
        : setServerLanguage(code, { server: chosen }));
      // Only without a picked server does the app follow, and it takes the language from the
      // answer, not the code that was asked for. A failed save throws before this line and leaves
      // the app as it was.
      if (!server) takeLanguageFrom(chosen, saved.language);
      return saved;
    };
    // Without a locale the spread adds no key, and the value keeps the one it had.
    change({ ...settings, language: code, ...(locale && { locale }) }, send);
  };

  const options = languageChoices(settings, advanced, appLanguage);
  // This label stands in as the selected value when the app's language differs, so that no option
  // counts as selected. If the server's language isn't among the options, its bare code is used.
  const own = options.find(({ value }) => value === settings.language)?.label;

  // The voice section ends with the same note.
  const voiceFollows = voice.value?.can_phone && !severalServers;
  return (
    <Section title={t('settings.language')} hint={!voiceFollows && t('settings.serverWide')}>
      <SelectRow
        label={t('settings.language')}
        value={(!isOwn && own) || settings.language}
        options={options}
        error={error}
        onChange={choose}
        onOpen={loadOtherLanguages}
      />
      <p className="hint">{t(settings.locale ? 'settings.localeHint' : 'settings.languageHint')}</p>
    </Section>
  );
}

export const voiceTexts = [
  'settings.voice',
  'settings.serverWide',
  'settings.voiceDefault',
  'settings.madeOn',
  'settings.voiceModePhone',
  'settings.voiceModePhoneSub',
  'settings.voiceModeServer',
  'settings.voiceRenderedOn',
  'settings.voiceRenderedOnServer',
  'settings.voiceMissingOn',
] as const;

/**
 * With a locale, the accent is named for the app's language, and the locale fills in for an empty
 * accent. Without one, the voice's own accent is used as it is. Edge voices go without a provider
 * name.
 */
const voiceDetails = (voice: Voice, language: Language) =>
  dotted(
    voice.locale ? accentName(voice.locale, voice.accent || voice.locale, languageTags[language]) : voice.accent,
    !isEdgeVoice(voice) && providerName(voice.provider),
  );

/** The voice that reads replies, and whether the phone or the server makes it. */
export function VoiceSection() {
  const t = useTexts(voiceTexts);
  const translate = useTranslate();
  const appLanguage = useLanguage();
  const { current, voice, language, pairing } = useSettings();
  const { value: settings, change, error } = voice;
  if (!settings) return null;

  // Undefined when the list lacks the saved voice, and the row then has no details.
  const chosen = settings.voices.find(({ name }) => name === settings.voice);
  // A voice that isn't listed still gets a name, made from its identifier. With no voice saved
  // this is empty, and the row shows the text for the default.
  const name = chosen?.label ?? (settings.voice ? voiceLocaleName(translate, settings.voice) : '');
  const server = pairing?.server.name;

  const chooseVoiceMode = (mode: string) => {
    // The voice to send and the voice to show come apart here: one goes into the request, the
    // other into the value on screen.
    const { send, show } = voiceForMode(settings, mode, language.value);
    // Clearing missing takes away the notes about servers that lack the earlier voice, as they
    // would now name the new one.
    change({ ...settings, mode, voice: show, missing: undefined }, () => setSpeechVoice(mode, send, current));
  };

  return (
    <Section title={t('settings.voice')} hint={t('settings.serverWide')}>
      <LinkRow
        to="/settings/voice"
        label={dotted(name || t('settings.voiceDefault'), chosen && voiceDetails(chosen, appLanguage))}
      />
      <ChoiceList
        label={t('settings.madeOn')}
        value={settings.mode}
        error={error}
        onChange={chooseVoiceMode}
        options={[
          { value: 'phone', label: t('settings.voiceModePhone'), hint: t('settings.voiceModePhoneSub') },
          {
            value: 'server',
            label: t('settings.voiceModeServer'),
            hint: server ? t('settings.voiceRenderedOn', { server }) : t('settings.voiceRenderedOnServer'),
          },
        ]}
      />
      {settings.missing?.map((other) => (
        <Note key={other}>{t('settings.voiceMissingOn', { server: other, voice: name })}</Note>
      ))}
    </Section>
  );
}
