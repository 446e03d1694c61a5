/*
 * Renders one voice as a radio button with its notes, beside the keys that its facts allow. It
 * keeps no state: the parent passes in the facts and whether the voice is chosen, and `samples`
 * says which voice plays. Clicks only call back or toggle the shared player, and the row changes
 * when new props arrive.
 */
import { useId } from 'react';
import { voiceShortLabel } from '~/core/speech/voiceNames';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { ProgressBar } from '~/shell/ui/progress/ProgressBar';
import { labelledBy, RowText } from '~/shell/ui/rows/RowText';
import { PlayIcon, StopIcon } from '~/speech/player/kit/icons';
import type { VoiceSamples } from './useVoiceSamples';
import { type VoiceFacts, voiceNotes } from './voiceFacts';
import type { ListedVoice } from './voiceGroups';

interface VoiceRowProps {
  row: ListedVoice;
  facts: VoiceFacts;
  chosen: boolean;
  /**
   * One object for the whole list; a row finds out whether it is meant by comparing names.
   */
  samples: VoiceSamples;
  /** Another download is being asked for. */
  waits: boolean;
  onChoose: () => void;
  onDownload: () => void;
}

/** One voice: its radio button and notes, and a key to download it or to hear it. */
export function VoiceRow({ row, facts, chosen, samples, waits, onChoose, onDownload }: VoiceRowProps) {
  const t = useTranslate();
  const id = useId();
  const { voice } = row;
  // Also decides what the key offers: the same `toggle` call stops a playing sample and starts any
  // other. `aria-pressed` is given only to voices with a recording, since a sentence spoken by the
  // phone is not tracked here.
  const playing = samples.playing === voice.name;
  const notes = voiceNotes(t, row, facts, playing && samples.making === true);
  // Reported for the provider, not the voice, so the bar is drawn only while `downloading` ties
  // that download to this row. Undefined is passed on as it is, for progress that is not known.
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
