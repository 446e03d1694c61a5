import { useState } from 'react';
import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { voiceLocaleName } from '~/core/speech/voiceNames';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { AccentChips } from './AccentChips';
import { useVoiceSamples } from './useVoiceSamples';
import { useVoiceSettings, type VoiceModel } from './useVoiceSettings';
import { VoiceList } from './VoiceList';
import { chosenVoice, languageInView, voiceGroups } from './voiceGroups';
import './VoicePage.css';

const genders = [
  ['', 'settings.voiceAll'],
  ['Female', 'settings.voiceFemale'],
  ['Male', 'settings.voiceMale'],
] as const;

function fullVoiceName(t: Translate, { label, accent, language }: Voice): string {
  if (!accent) return label;
  return t(language ? 'settings.voiceWithLanguageAccent' : 'settings.voiceWithAccent', {
    voice: label,
    language,
    accent,
  });
}

function VoiceChooser({ model, settings }: { model: VoiceModel; settings: VoiceSettings }) {
  const t = useTranslate();
  const samples = useVoiceSamples();
  const [gender, setGender] = useState('');
  const groups = voiceGroups(settings, model.language);
  const language = languageInView(settings, model.language).name;
  const chosen = chosenVoice(settings);
  const chosenIsListed = groups.some(({ rows }) => rows.some(({ voice }) => voice.name === settings.voice));

  return (
    <>
      {model.language && <AccentChips language={model.language} onChange={model.saveAccents} />}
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

/** Chooses the voice in which the server reads replies aloud. */
export function VoicePage() {
  const t = useTranslate();
  const model = useVoiceSettings();
  const { settings } = model;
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
