import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { BalanceRow } from '~/speech/song/levels/BalanceRow';

/** How loud speech is against music, on the server whose settings are shown. */
export function Balance() {
  const t = useTranslate();
  const { balance } = useSettings();
  return (
    <Section title={t('settings.balance')} hint={t('settings.serverWide')}>
      <p className="hint">{t('settings.balanceHint')}</p>
      <BalanceRow balance={balance} hideLabel />
    </Section>
  );
}
