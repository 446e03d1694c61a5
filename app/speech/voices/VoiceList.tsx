import type { VoiceSettings } from '~/core/api/speech/voices';
import { providerName } from '~/core/speech/voiceNames';
import { useTranslate } from '~/i18n/runtime';
import { Section } from '~/shell/ui/rows/Section';
import type { VoiceSamples } from './useVoiceSamples';
import type { VoiceModel } from './useVoiceSettings';
import { VoiceRow } from './VoiceRow';
import { providerCredit, voiceFacts } from './voiceFacts';
import { type VoiceGroup, withGender } from './voiceGroups';

interface VoiceListProps {
  model: VoiceModel;
  settings: VoiceSettings;
  groups: VoiceGroup[];
  gender: string;
  samples: VoiceSamples;
}

/** The voices of a gender as one radio group, in a card for each provider. */
export function VoiceList({ model, settings, groups, gender, samples }: VoiceListProps) {
  const t = useTranslate();
  const shown = withGender(groups, gender);
  const hasHeadings = groups.some(({ provider }) => provider !== 'edge');
  return (
    <div className="voice-list" role="radiogroup" aria-label={t('settings.voice')} data-testid="speech-voice-name">
      {shown.length === 0 && <p className="voice-none">{t('settings.voiceNoMatch')}</p>}
      {shown.map(({ provider, rows }) => {
        const credit = providerCredit(settings.providers.find(({ id }) => id === provider));
        return (
          <Section
            key={provider}
            title={hasHeadings && <span data-testid={`voice-provider-${provider}`}>{providerName(provider)}</span>}
            end={
              credit && (
                <span className="hint" data-testid="voice-provider-credit">
                  {credit}
                </span>
              )
            }
          >
            {rows.map((row) => (
              <VoiceRow
                key={row.voice.name}
                row={row}
                facts={voiceFacts(row.voice, settings, model.askedDownloads)}
                chosen={row.voice.name === settings.voice}
                samples={samples}
                onChoose={() => model.choose(row.voice)}
                waits={model.asking}
                onDownload={() => model.download(row.voice)}
              />
            ))}
          </Section>
        );
      })}
    </div>
  );
}
