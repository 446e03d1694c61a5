import type { UpdateOffer } from '~/core/native/shell/appUpdate';
import { formatDate, translate } from '~/i18n/runtime';

type Time = string | number | null | undefined;

/** The moment of a build, such as "2026.3.5 09:07"; empty when it is unknown. */
function buildTimeText(time: Time): string {
  const at = new Date(time ?? Number.NaN);
  if (!time || Number.isNaN(at.getTime())) return '';
  const day = [at.getFullYear(), at.getMonth() + 1, at.getDate()].join('.');
  return `${day} ${formatDate(at, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })}`;
}

/** A version as the app names it: when it was built, and its number in brackets. */
export function versionLabel(code: string | number | null | undefined, time?: Time): string {
  const number = String(code ?? '').trim();
  const built = buildTimeText(time);
  if (built) return number ? `v${built} (${number})` : `v${built}`;
  return number && `(${number})`;
}

/** The label of an offered build. */
export function offerVersionText({ versionCode, built_at, published }: UpdateOffer, t = translate): string {
  const time = [built_at, published].find((known) => buildTimeText(known));
  return time ? versionLabel(versionCode, time) : t('nav.updateBuild', { n: String(versionCode) });
}
