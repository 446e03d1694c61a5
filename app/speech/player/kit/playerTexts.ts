import { formatClock, formatPlayTime } from '~/i18n/formatClock';
import { formatNumber, type Translate } from '~/i18n/runtime';

/** A position, a duration or a speed that may be unknown. */
type Amount = number | null | undefined;

const normalTolerance = 0.005;

/** "1:15 / 60:00", or the position alone without a duration. */
export function timeText(pos: Amount, dur?: Amount): string {
  const at = formatClock(pos);
  return at && dur ? `${at} / ${formatClock(dur)}` : at;
}

/** How much has been played, from 0 to 1; null when unknown. */
export const progressFraction = (pos: Amount, dur: Amount): number | null =>
  typeof pos === 'number' && dur ? Math.min(1, Math.max(0, pos / dur)) : null;

/** The time left at a speed, such as "−1:00"; empty when unknown. */
export function remainingTime(pos: Amount, dur: Amount, speed?: Amount): string {
  if (typeof pos !== 'number' || !dur || !Number.isFinite(dur)) return '';
  const rate = speed && speed > 0 && Number.isFinite(speed) ? speed : 1;
  return `−${formatPlayTime(((dur - pos) / rate) * 1_000)}`;
}

export const speedLabel = (t: Translate, speed: Amount): string =>
  t('speech.rate', { rate: formatNumber(speed || 1, { maximumFractionDigits: 2 }) });

/** A speed to choose from, which has a point in every language. */
export const speedChoiceLabel = (t: Translate, speed: Amount): string =>
  t('speech.rate', { rate: String(Number((speed || 1).toFixed(2))) });

export const isNormalSpeed = (speed: Amount): boolean => !speed || Math.abs(speed - 1) <= normalTolerance;
