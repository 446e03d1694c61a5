/*
 * Renders two volume sliders that act on two targets: `onMove` changes what is playing at once,
 * and `onChange` saves the choice to the server. MusicShareSlider turns a balance into a music
 * share and back, while TuneLevel turns decibels into a level in percent. Both read their values
 * from hooks in levelSettings, so neither keeps a copy of its own.
 */
import { useEffect } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { setSongLevel, setTuneLevel } from '~/speech/song/state/songActions';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { balanceForMusicShare, balanceShares, gainToLevel, isValidRange, rangeProps } from './levelRules';
import { useBalance, useMusicBedSettings } from './levelSettings';
import './levels.css';

/** The song's volume, which is the music's share of the balance. The song follows the finger. */
export function MusicShareSlider({ onUsed }: { onUsed: () => void }) {
  const t = useTranslate();
  const { value: balance, error, save } = useBalance(useSpeech(replyServer));

  // `move` has already changed the song's level by the time a save can fail. This puts the song
  // back to the share of the balance that the hook now reports; otherwise it could play at a level
  // the slider doesn't show.
  useEffect(() => {
    if (error && balance !== undefined) void setSongLevel(balanceShares(balance).music);
  }, [error, balance]);

  // Saves nothing. The promise is not awaited, so a drag never waits for the player.
  const move = (share: number) => {
    onUsed();
    void setSongLevel(share);
  };

  // The current balance goes into `balanceForMusicShare` because full music alone doesn't
  // determine a balance. With -30 stored, a share of 100 saves -30 and speech stays at 70, while a
  // share of 65 saves 35 and speech returns to 100.
  return (
    <div className={classNames('level-inline music-share', error && 'failed')} title={error} onPointerDown={onUsed}>
      {balance === undefined ? (
        <span className="level-inline-note" role="status" data-testid="music-share-value">
          {error ?? '…'}
        </span>
      ) : (
        <RangeRow
          label={<span className="visually-hidden">{t('song.volumeSlider')}</span>}
          value={balanceShares(balance).music}
          min={0}
          max={100}
          step={5}
          format={(share) => t('song.volumeValue', { share })}
          onMove={move}
          onChange={(share) => save(balanceForMusicShare(share, balance))}
          error={error}
          valueTestId="music-share-value"
        />
      )}
    </div>
  );
}

/** How loud a tune plays, which is the backing music's level. `compact` fits it on one line of a bar. */
export function TuneLevel({ compact = false }: { compact?: boolean }) {
  const t = useTranslate();
  const bed = useMusicBedSettings();
  const gain = bed.find('gain_db');
  // Covers both settings that are still loading and a server without a complete range, and narrows
  // the type for `rangeProps`.
  if (!isValidRange(gain)) return null;
  // The visible label is hidden from screen readers, which get the fuller `song.levelLabel`
  // instead.
  return (
    <div className={compact ? 'level-inline' : undefined} title={bed.error} data-testid="tune-level">
      <RangeRow
        {...rangeProps(gain)}
        label={
          <>
            <span aria-hidden>{compact ? t('song.level') : gain.label}</span>
            <span className="visually-hidden">{t('song.levelLabel')}</span>
          </>
        }
        onMove={(decibels) => void setTuneLevel(gainToLevel(decibels))}
        onChange={(decibels) => bed.save(gain.id, decibels)}
        error={bed.error}
        valueTestId="tune-level-value"
      />
    </div>
  );
}
