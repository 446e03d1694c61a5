/*
 * Draws the voices that pass the gender filter as one radio group, with a card for each provider.
 * Facts about a voice are worked out anew for each row on every render, from the server's settings
 * and the downloads asked for on this page, and they decide whether the row can be chosen,
 * downloaded or heard. Rows keep no state of their own: choices and downloads go up to the model,
 * and a tap on the sample key goes to the one player that all rows share.
 */
import { useId } from 'react';
import type { VoiceSettings } from '~/core/api/speech/voices';
import { useTranslate } from '~/i18n/runtime';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { Key } from '~/shell/ui/Key';
import { labelledBy, RowText } from '~/shell/ui/rows/RowText';
import { Section } from '~/shell/ui/rows/Section';
import { PlayIcon, StopIcon } from '~/speech/player/kit/icons';
import type { VoiceSamples } from './useVoiceSamples';
import type { VoiceModel } from './useVoiceSettings';
import { providerCredit, type VoiceFacts, voiceFacts, voiceNotes } from './voiceFacts';
import { type ListedVoice, type VoiceGroup, withGender } from './voiceGroups';
import { providerName, voiceShortLabel } from './voiceNames';

interface VoiceRowProps {
  row: ListedVoice;
  facts: VoiceFacts;
  /**
   * The radio is controlled, so its tick follows `settings.voice` and not the click itself.
   */
  chosen: boolean;
  samples: VoiceSamples;
  /** Another download is being asked for. */
  waits: boolean;
  onChoose: () => void;
  onDownload: () => void;
}

/** One voice: its radio button and notes, and a key to download it or to hear it. */
function VoiceRow({ row, facts, chosen, samples, waits, onChoose, onDownload }: VoiceRowProps) {
  const t = useTranslate();
  // The download key's text does not name its voice, so the key refers to the row's label by an id
  // built from this one.
  const id = useId();
  const { voice } = row;
  // True from the moment a recording is requested, before any sound. A sample that the phone
  // speaks never sets it, so that key keeps its play icon.
  const playing = samples.playing === voice.name;
  // `making` belongs to the one current sample; without the `playing` test every row would show
  // the note.
  const notes = voiceNotes(t, row, facts, playing && samples.making === true);
  // A fraction of the provider's download: 0.42 fills the bar to 42. The bar tests for undefined
  // and not for falsy, so 0 still counts as known progress.
  const progress = facts.provider?.progress;
  return (
    <div className="ui-row voice-row" data-voice={voice.name}>
      <div className="ui-row-line">
        <label className="ui-row-main">
          <input
            type="radio"
            className="ui-radio"
            name="speech-voice"
            value={voice.name}
            checked={chosen}
            disabled={!facts.selectable}
            onChange={onChoose}
            {...labelledBy(id, notes)}
          />
          <RowText id={id} label={voice.label} hint={notes} />
        </label>
        {facts.canDownload && (
          <Key
            busy={facts.downloading}
            waits={waits || facts.providerBusy}
            aria-describedby={`${id}-label`}
            data-testid="voice-download"
            onClick={onDownload}
          >
            {t(facts.failed ? 'settings.voiceTryAgain' : 'settings.voiceDownload')}
          </Key>
        )}
        {facts.playable && (
          <Key
            look="icon"
            on={playing}
            aria-label={t(playing ? 'settings.voiceStop' : 'settings.voicePlay', { voice: voiceShortLabel(voice) })}
            aria-pressed={voice.sample ? playing : undefined}
            onClick={() => samples.toggle(voice)}
          >
            {playing ? <StopIcon /> : <PlayIcon />}
          </Key>
        )}
      </div>
      {facts.downloading && <ProgressBar percent={progress === undefined ? undefined : progress * 100} />}
    </div>
  );
}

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
  // Groups that the filter empties are dropped, so an empty result means that no voice has this
  // gender.
  const shown = withGender(groups, gender);
  // Judged before the gender filter, so headings do not come and go with it. If edge and piper
  // have voices but only edge has male ones, the edge card keeps its heading under that filter.
  const hasHeadings = groups.some(({ provider }) => provider !== 'edge');
  return (
    <div className="voice-list" role="radiogroup" aria-label={t('settings.voice')} data-testid="speech-voice-name">
      {shown.length === 0 && <p className="voice-none">{t('settings.voiceNoMatch')}</p>}
      {shown.map(({ provider, rows }) => {
        // A provider that the settings do not list gives an empty credit, which leaves the end of
        // the card blank.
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
