/*
 * Shows the page on which the server's voice is chosen. Settings are loaded first, and the chooser
 * mounts only when they are there and allow it; until then the loading state stands in its place.
 * The chooser derives the listed groups from the settings and the reply language on every render,
 * so a ticked accent changes the list without any copy to keep in step. Its only own state is the
 * gender filter, while choices, accents and downloads go through the model, and samples through a
 * separate player with its own error.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';
import { accentsInUse, type LanguageSettings } from '~/core/api/settings/settings';
import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { usePageServer } from '~/core/net/pageServer';
import { accentName, sameCode } from '~/i18n/languageNames';
import { formatLocale, type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { useVoiceSamples } from './useVoiceSamples';
import { useVoiceSettings, type VoiceModel } from './useVoiceSettings';
import { VoiceList } from './VoiceList';
import { chosenVoice, languageInView, voiceGroups } from './voiceGroups';
import { voiceLocaleName } from './voiceNames';
import './VoicePage.css';

interface AccentChipsProps {
  language: LanguageSettings;
  /** Adds an accent or removes it. */
  onTick: (code: string, on: boolean) => void;
}

/** The accents whose voices are listed, with keys to add and remove them; nothing for a language with one accent. */
function AccentChips({ language, onTick }: AccentChipsProps) {
  const t = useTranslate();
  const [adding, setAdding] = useState(false);
  // Only accents of the reply language count; `locales` can hold those of other languages too.
  const accents = language.locales
    .filter((locale) => locale.language === language.language)
    .map(({ code, name }) => ({ code, name: accentName(code, name) }));
  // This return must stay below the hooks, which have to run on every render.
  if (!language.locale || accents.length < 2) return null;

  // Chips keep the order of the accents in use. Codes are compared with `sameCode` because their
  // spelling may differ, as "en-gb" and "en-GB" do, and a code that matches no accent of this
  // language is dropped by the empty array.
  const chips = accentsInUse(language).flatMap((used) => accents.find(({ code }) => sameCode(code, used)) ?? []);
  // `includes` compares by identity, which works because the chips are the very objects of
  // `accents`. The filter makes a new array, so the sort leaves `accents` in its order.
  const options = accents
    .filter((accent) => !chips.includes(accent))
    .sort((one, other) => one.name.localeCompare(other.name, formatLocale()));

  // Closes the options as it adds, so each further accent needs the list opened again.
  const add = (code: string) => {
    setAdding(false);
    onTick(code, true);
  };

  // A lone chip is plain text and not a button, so the last accent cannot be removed here.
  return (
    <Section title={t('settings.accent')} testId="voice-accents">
      <div className="voice-chips">
        {chips.map(({ code, name }) =>
          chips.length > 1 ? (
            <button
              key={code}
              type="button"
              className="pill on"
              aria-label={t('settings.accentRemove', { accent: name })}
              onClick={() => onTick(code, false)}
            >
              {name} <X />
            </button>
          ) : (
            <span key={code} className="pill on">
              {name}
            </span>
          ),
        )}
        {options.length > 0 && (
          <button
            type="button"
            className="pill"
            aria-expanded={adding}
            data-testid="accent-add"
            onClick={() => setAdding(!adding)}
          >
            <Plus /> {t('settings.accentAdd')}
          </button>
        )}
      </div>
      {adding && options.length > 0 && (
        <fieldset
          className="voice-chips voice-options"
          aria-label={t('settings.accentAdd')}
          data-testid="accent-options"
        >
          {options.map(({ code, name }) => (
            <button key={code} type="button" className="pill" onClick={() => add(code)}>
              {name}
            </button>
          ))}
        </fieldset>
      )}
    </Section>
  );
}

/**
 * Each value is compared exactly with a voice's `gender`, so its spelling and capitals matter; the
 * empty one lets all voices through. The order is that of the buttons.
 */
const genders = [
  ['', 'settings.voiceAll'],
  ['Female', 'settings.voiceFemale'],
  ['Male', 'settings.voiceMale'],
] as const;

/**
 * Names a voice outside the list it belongs to, where no row shows its accent. Without an accent
 * the label stands alone; with one, the language is added if the voice has it.
 */
function fullVoiceName(t: Translate, { label, accent, language }: Voice): string {
  if (!accent) return label;
  return t(language ? 'settings.voiceWithLanguageAccent' : 'settings.voiceWithAccent', {
    voice: label,
    language,
    accent,
  });
}

/**
 * Lays out the accents, the filter, the problems and the list. An empty list has two messages: the
 * one here is for a language without voices, while the list itself reports a gender without
 * matches.
 */
function VoiceChooser({ model, settings }: { model: VoiceModel; settings: VoiceSettings }) {
  const t = useTranslate();
  const samples = useVoiceSamples(usePageServer());
  // Filters only what is shown and never changes the chosen voice. It is not stored, so it starts
  // at all voices each time the chooser mounts.
  const [gender, setGender] = useState('');
  const groups = voiceGroups(settings, model.language);
  const language = languageInView(settings, model.language).name;
  // Undefined when nothing is chosen or when the chosen name is not among the voices; the note on
  // missing voices then falls back to a name made from the raw setting.
  const chosen = chosenVoice(settings);
  // Looks through the groups before the gender filter, so hiding the chosen voice by gender raises
  // no note. An edge voice of an accent that is not ticked does raise it, as does a voice of
  // another language.
  const chosenIsListed = groups.some(({ rows }) => rows.some(({ voice }) => voice.name === settings.voice));

  return (
    <>
      {model.language && <AccentChips language={model.language} onTick={model.tickAccent} />}
      <fieldset className="voice-chips" aria-label={t('settings.voiceFilter')} data-testid="voice-filter">
        {genders.map(([value, label]) => (
          <button
            key={value}
            type="button"
            className={classNames('pill', value === gender && 'on')}
            aria-pressed={value === gender}
            onClick={() => setGender(value)}
          >
            {t(label)}
          </button>
        ))}
      </fieldset>
      {chosen && !chosenIsListed && (
        <Note testId="speech-voice-other">
          {t('settings.voiceOther', { voice: fullVoiceName(t, chosen), language })}
        </Note>
      )}
      <div className="voice-problems">
        {model.error && <Note failed>{model.error.message || t('common.couldNotSave')}</Note>}
        {samples.error !== undefined && <Note failed>{t('settings.voiceSampleFailed', { why: samples.error })}</Note>}
        {model.missing.map((server) => (
          <Note key={server} testId="voice-missing">
            {t('settings.voiceMissingOn', { server, voice: chosen?.label || voiceLocaleName(t, settings.voice ?? '') })}
          </Note>
        ))}
      </div>
      {groups.length > 0 ? (
        <VoiceList model={model} settings={settings} groups={groups} gender={gender} samples={samples} />
      ) : (
        <p className="voice-none">{t('settings.noVoices', { language })}</p>
      )}
      <p className="hint">{t('settings.serverWide')}</p>
    </>
  );
}

/** Chooses the voice in which the page’s server reads replies aloud. */
export function VoicePage() {
  const t = useTranslate();
  const model = useVoiceSettings(usePageServer());
  const { settings } = model;
  // `can_phone` can be false in settings that did load, so the loading state also has to cover
  // that case with its empty text.
  return (
    <SubPage title={t('settings.voice')} className="voice-page">
      {settings?.can_phone ? (
        <VoiceChooser model={model} settings={settings} />
      ) : (
        <LoadState
          of={{ data: settings, error: model.loadError, loading: model.loading, reload: model.reload }}
          loadingText={t('settings.checking')}
          empty={t('settings.groupEmpty')}
        />
      )}
    </SubPage>
  );
}
