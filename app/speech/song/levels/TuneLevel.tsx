/*
 * Shows one slider for the `gain_db` setting. Dragging changes the playing tune through
 * `setTuneLevel` without a request to save, and `onChange` stores the decibels on the server. The
 * two use different units, so only the live path goes through `gainToLevel`.
 */
import { useTranslate } from '~/i18n/runtime';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { setTuneLevel } from '~/speech/song/state/songActions';
import { gainToLevel, isValidRange, rangeProps } from './levelRules';
import { useMusicBedSettings } from './useMusicBedSettings';
import './levels.css';

/** How loud a tune plays, which is the backing music's level. `compact` fits it on one line of a bar. */
export function TuneLevel({ compact = false }: { compact?: boolean }) {
  const t = useTranslate();
  const bed = useMusicBedSettings();
  const gain = bed.find('gain_db');
  // `rangeProps` needs a minimum, a maximum above it and a numeric value, so anything less shows
  // no slider.
  if (!isValidRange(gain)) return null;
  // For example, a move to -6 dB plays at level 50 but saves -6.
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
