/*
 * Lets the user pick a server's language from the choices that suit its settings, the advanced
 * mode and the app's language. A pick goes through change, as the next value plus the request that
 * saves it.
 */
import { setServerLanguage, setServerLocale } from '~/core/api/settings/settings';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { loadOtherLanguages, useLanguage, useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { languageChoices, localeFor } from './languageChoices';

/** The language of the app and of replies. */
export function LanguageSection() {
  const t = useTranslate();
  const appLanguage = useLanguage();
  const advanced = useAdvancedMode();
  const { at, language, voice } = useSettings();
  const severalServers = useServersInUse().length > 1;
  const { value: settings, change, error } = language;
  // Stays below the hooks, which React must see in the same order at each render.
  if (!settings) return null;

  const choose = (code: string) => {
    // With a locale, both it and the language change in the value, but only the locale is sent.
    // Otherwise the language is sent alone.
    const locale = localeFor(settings, code);
    if (locale) change({ ...settings, language: code, locale }, () => setServerLocale(locale, { at }));
    else change({ ...settings, language: code }, () => setServerLanguage(code, { at }));
  };

  // The voice section ends with the same note.
  const voiceFollows = voice.value?.can_phone && !severalServers;
  // With several servers in use the note stays here, even if the phone can make the voice.
  return (
    <Section title={t('settings.language')} hint={!voiceFollows && t('settings.serverWide')}>
      <SelectRow
        label={t('settings.language')}
        value={settings.language}
        options={languageChoices(settings, advanced, appLanguage)}
        error={error}
        onChange={choose}
        onOpen={loadOtherLanguages}
      />
      <p className="hint">{t(settings.locale ? 'settings.localeHint' : 'settings.languageHint')}</p>
    </Section>
  );
}
