import type { Translate } from '~/i18n/runtime';

export const firstYear = 1900;

/** The last year that can be chosen: next year. */
export const lastYearAt = (now: number) => new Date(now).getFullYear() + 1;

const olderSpan = '1870-1979';
export const decades = ['2020-2029', '2010-2019', '2000-2009', '1990-1999', '1980-1989', olderSpan];

/** The texts of the two year boxes. An empty one leaves that end open. */
export interface YearBoxes {
  from: string;
  to: string;
}

/** The span ("2009" or "1990-1999") that two boxes ask for; empty when they ask for every year. */
export function buildSpan({ from, to }: YearBoxes, lastYear: number): string {
  const read = (text: string, fallback: number) => {
    const year = text.trim() ? Number(text) : Number.NaN;
    return Number.isFinite(year) ? Math.min(lastYear, Math.max(firstYear, Math.round(year))) : fallback;
  };
  const years = [read(from, firstYear), read(to, lastYear)];
  const [low, high] = [Math.min(...years), Math.max(...years)];
  if (low === firstYear && high === lastYear) return '';
  return low === high ? String(low) : `${low}-${high}`;
}

export function readSpan(span: string, lastYear: number): YearBoxes {
  const [from = '', to = from] = span.split('-');
  if (from === to) return { from, to };
  return { from: Number(from) <= firstYear ? '' : from, to: Number(to) >= lastYear ? '' : to };
}

export function spanLabel(t: Translate, span: string, lastYear: number): string {
  if (span === olderSpan) return t('media.watchYearOlder');
  if (decades.includes(span)) return `${span.slice(0, 4)}s`;
  const { from, to } = readSpan(span, lastYear);
  if (from === to) return from;
  if (!from) return t('media.watchYearToPill', { year: to });
  return to ? `${from}–${to}` : t('media.watchYearFromPill', { year: from });
}
