import { useTranslate } from '~/i18n/runtime';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import { RangeRow } from '~/shell/ui/rows/RangeRow';
import { Section } from '~/shell/ui/rows/Section';
import { balanceShares } from './levelRules';
import { type Balance, useBalance } from './useBalance';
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

/** The balance as a section of the settings page. `note` says that it holds for every device. */
export function BalanceSection({ balance, note = true }: { balance: Balance; note?: boolean }) {
  const t = useTranslate();
  if (balance.value === undefined) return null;
  return (
    <Section title={t('settings.balance')} hint={note && t('settings.serverWide')}>
      <p className="hint">{t('settings.balanceHint')}</p>
      <BalanceRow balance={balance} hideLabel />
    </Section>
  );
}

/** That section for the current server's balance. */
export function BalanceSlider({ note }: { note?: boolean }) {
  const balance = useBalance();
  return (
    <>
      <Unanswered loads={[balance.load]} />
      <BalanceSection balance={balance} note={note} />
    </>
  );
}
