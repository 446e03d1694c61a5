import { useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { PlayerTip } from '~/speech/player/kit/PlayerTip';
import { type RangeSetting, rangeProps } from './levelRules';
import './levels.css';

interface MusicBedRangeProps {
  setting: RangeSetting;
  /** Takes the new value, or null to go back to the server's default. */
  send: (value: number | null) => void;
  /** The slider takes no change meanwhile. */
  saving?: boolean;
  error?: string;
  /** The value's text gets this id followed by "-value". */
  testId?: string;
}

/** The slider of one music setting, with a way back to the default. The backing music's level explains itself. */
export function MusicBedRange({ setting, send, saving, error, testId }: MusicBedRangeProps) {
  const t = useTranslate();
  const slider = useRef<HTMLDivElement>(null);
  const tip = useRef<HTMLDivElement>(null);
  const isLevel = setting.id === 'gain_db';
  const [tipShown, closeTip, endTip] = useTip('mivora.musicLevelTip', 3, isLevel);
  useTailAnchor(tip, () => slider.current, tipShown);
  return (
    <div className="ui-row music-bed-range" data-testid={testId}>
      <div ref={slider} title={setting.hint}>
        <RangeRow
          {...rangeProps(setting)}
          label={setting.label}
          busy={saving}
          error={error}
          onMove={isLevel ? endTip : undefined}
          onChange={send}
          valueTestId={testId && `${testId}-value`}
        />
      </div>
      {tipShown && (
        <PlayerTip ref={tip} className="level-tip" testId="level-tip" onClose={closeTip} onNever={endTip}>
          {t('settings.musicLevelTip')}
        </PlayerTip>
      )}
      {setting.set && (
        <Key look="link" waits={saving} onClick={() => send(null)}>
          {t('settings.musicBedReset')}
        </Key>
      )}
    </div>
  );
}
