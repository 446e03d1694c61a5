/*
 * Draws the speed and volume steppers and the mute pill. Both steppers share one layout, whose
 * minus and plus keys report just a sign; each stepper joins that sign to its own prefix and sends
 * the result as a command. No value is kept here, so what is shown changes only when the caller
 * passes new props.
 */
import { Minus, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { Pill } from '~/shell/ui/Pill';
import { ReplayIcon, SpeakerIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { isNormalSpeed, speedLabel } from '~/speech/player/kit/playerTexts';
import './knobs.css';

interface KnobProps {
  label: string;
  lessLabel: string;
  moreLabel: string;
  /**
   * The sign becomes the end of a command name: '+' turns into 'speed+' for speed and 'vol+' for
   * volume. Other characters here would break those names.
   */
  onStep: (sign: '+' | '-') => void;
  reset?: ReactNode;
  /** The value between the two keys. */
  children: ReactNode;
}

function Knob({ label, lessLabel, moreLabel, onStep, reset, children }: KnobProps) {
  return (
    <div className="knob">
      <span className="knob-label">{label}</span>
      <div className="knob-keys">
        <PlayerKey className="knob-step" atOnce label={lessLabel} onClick={() => onStep('-')}>
          <Minus size="1em" aria-hidden />
        </PlayerKey>
        {children}
        <PlayerKey className="knob-step" atOnce label={moreLabel} onClick={() => onStep('+')}>
          <Plus size="1em" aria-hidden />
        </PlayerKey>
        {reset}
      </div>
    </div>
  );
}

interface SpeedKeysProps {
  speed: number | undefined;
  send: (action: 'speed+' | 'speed-' | 'speed0') => unknown;
}

/** Slower, the speed, faster, and back to 1×. */
export function SpeedKeys({ speed, send }: SpeedKeysProps) {
  const t = useTranslate();
  const value = speedLabel(t, speed);
  // The way back to normal speed is a command of its own, 'speed0', and its key is disabled when
  // the speed already counts as normal.
  const reset = (
    <PlayerKey
      className="knob-reset muted"
      label={t('speech.resetSpeed')}
      title={t('speech.resetTo1')}
      disabled={isNormalSpeed(speed)}
      onClick={() => send('speed0')}
    >
      <ReplayIcon />
    </PlayerKey>
  );
  return (
    <Knob
      label={t('speech.speed')}
      lessLabel={t('speech.slower')}
      moreLabel={t('speech.faster')}
      onStep={(sign) => send(`speed${sign}`)}
      reset={reset}
    >
      <output className="knob-value" aria-live="polite" aria-label={t('speech.speedIs', { speed: value })}>
        {value}
      </output>
    </Knob>
  );
}

interface VolumeKeysProps {
  /** Without a known level, a speaker shows in its place. */
  volume?: number;
  muted: boolean | undefined;
  send: (action: 'vol+' | 'vol-') => unknown;
}

/**
 * Only an undefined volume brings up the speaker icon; a level of 0 is still written as a number.
 */
export function VolumeKeys({ volume, muted, send }: VolumeKeysProps) {
  const t = useTranslate();
  return (
    <Knob
      label={t('speech.volume')}
      lessLabel={t('speech.quieter')}
      moreLabel={t('speech.louder')}
      onStep={(sign) => send(`vol${sign}`)}
    >
      <span className="knob-value" aria-live="polite">
        {volume === undefined ? <SpeakerIcon muted={muted} /> : formatNumber(volume)}
      </span>
    </Knob>
  );
}

/**
 * The pill, its icon and its text all follow the muted prop, so a click shows no effect until the
 * caller passes the new value.
 */
export function MutePill({ muted, disabled, onClick }: { muted: boolean; disabled?: boolean; onClick: () => void }) {
  const t = useTranslate();
  return (
    <Pill on={muted} disabled={disabled} onClick={onClick}>
      <SpeakerIcon muted={muted} /> {t(muted ? 'speech.muted' : 'speech.mute')}
    </Pill>
  );
}
