import type { UsageCredit } from '~/core/api/settings/agents';
import { formatNumber, type Translate } from '~/i18n/runtime';

/** How much credit is left beyond the plan; empty when that is not known. */
export function creditText(t: Translate, credit: UsageCredit | null | undefined): string {
  if (!credit) return '';
  const { left, limit_reached, currency, decimal_places: digits = 2 } = credit;
  if (limit_reached || left === 0) return t('statusLine.creditGone');
  if (left === undefined) return '';
  const money = formatNumber(left, {
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
    ...(currency && { style: 'currency', currency }),
  });
  return t('statusLine.creditLeft', { money });
}
