import type { StremioProgressRecord } from '~/core/native/players/stremioWatch';
import type { Translate } from '~/i18n/runtime';

const percentOf = (progress: number) =>
  progress >= 0.999 ? 100 : Math.max(0, Math.min(99, Math.floor(progress * 100)));

function speedText(bytesPerSecond: number): string {
  if (bytesPerSecond >= 1e6) return `${(bytesPerSecond / 1e6).toFixed(1)} MB/s`;
  return `${bytesPerSecond > 0 ? Math.max(1, Math.round(bytesPerSecond / 1e3)) : 0} KB/s`;
}

/** What the progress row says, and how full its bar is if it has one. Undefined when there is nothing to say. */
export function describeStream(
  t: Translate,
  record: StremioProgressRecord,
): { text: string; percent?: number } | undefined {
  const { state, progress, speed, peers } = record;
  const percent = percentOf(progress);
  const pct = `${percent}%`;
  if (state === 'waiting') return { text: t('media.stremioWaiting') };
  if (state === 'done') return { text: t('media.stremioHave') };
  if (state === 'downloading')
    return { text: t('media.stremioDownloading', { pct, speed: speedText(speed), peers }), percent };
  return progress > 0 ? { text: t('media.stremioStopped', { pct }), percent } : undefined;
}
