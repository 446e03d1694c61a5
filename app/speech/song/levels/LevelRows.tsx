import { useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Tip } from '~/shell/tips/Tip';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { balanceShares, type RangeSetting, rangeProps } from './levelRules';
import type { Balance } from './levelSettings';
import './levels.css';

/** The balance slider; nothing until the balance has loaded. */
export function BalanceRow({ balance, hideLabel = false }: { balance: Balance; hideLabel?: boolean }) {
  const t = useTranslate();
  if (balance.value === undefined) return null;
  return (
    <div className="speech-balance" data-testid="speech-balance">
      {/* Louder speech is at the left end, so the slider shows the balance negated. */}
      <RangeRow
        label={<span className={hideLabel ? 'visually-hidden' : undefined}>{t('settings.balance')}</span>}
        value={0 - balance.value}
        min={-100}
        max={100}
        step={5}
        format={(position) => t('settings.balanceLevels', balanceShares(0 - position))}
        onChange={(position) => balance.save(0 - position)}
        error={balance.error}
        valueTestId="speech-balance-levels"
      />
      <div className="speech-balance-ends">
        <span>{t('settings.balanceSpeech')}</span>
        {balance.value !== 0 && (
          <Key look="link" onClick={() => balance.save(0)}>
            {t('settings.balanceEven')}
          </Key>
        )}
        <span>{t('settings.balanceMusic')}</span>
      </div>
    </div>
  );
}

interface MusicBedRangeProps {
  setting: RangeSetting;
  /** Takes the new value, or null to go back to the server's default. */
  send: (value: number | null) => void;
  error?: string;
  /** The value's text gets this id followed by "-value". */
  testId?: string;
}

/** The slider of one music setting, with a way back to the default. The backing music's level explains itself. */
export function MusicBedRange({ setting, send, error, testId }: MusicBedRangeProps) {
  const t = useTranslate();
  const slider = useRef<HTMLDivElement>(null);
  const isLevel = setting.id === 'gain_db';
  const [tipShown, closeTip, endTip] = useTip('mivora.musicLevelTip', 3, isLevel);
  return (
    <div className="ui-row music-bed-range" data-testid={testId}>
      <div ref={slider} title={setting.hint}>
        <RangeRow
          {...rangeProps(setting)}
          label={setting.label}
          error={error}
          onMove={isLevel ? endTip : undefined}
          onChange={send}
          valueTestId={testId && `${testId}-value`}
        />
      </div>
      {tipShown && (
        <Tip name="level-tip" aim={() => slider.current} onClose={closeTip} onNever={endTip}>
          {t('settings.musicLevelTip')}
        </Tip>
      )}
      {setting.set && (
        <Key look="link" onClick={() => send(null)}>
          {t('settings.musicBedReset')}
        </Key>
      )}
    </div>
  );
}
