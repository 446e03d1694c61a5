/*
 * Draws the slider that shifts loudness between speech and music, with a link back to even. It
 * holds no state: the value, the saving and the error all come from the `balance` object passed
 * in.
 */
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { balanceShares } from './levelRules';
import type { Balance } from './useBalance';
import './levels.css';

/** The balance slider; nothing until the balance has loaded. */
export function BalanceRow({ balance, hideLabel = false }: { balance: Balance; hideLabel?: boolean }) {
  const t = useTranslate();
  // Test for undefined only, since 0 is a loaded, even balance.
  if (balance.value === undefined) return null;
  // The sign is turned both ways: a stored -30 shows at 30, and moving to 45 saves -45.
  // Subtracting from 0 also avoids the negative zero that a plain minus would give.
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
