/*
 * Words the state of an open page as a translated line. The order of the checks settles overlaps,
 * as the first match wins.
 */
import type { Translate } from '~/i18n/runtime';
import type { PracticePage } from './practicePage';

/** What follows the title in the compact player. */
export function miniSubText(t: Translate, { widget, teacher, site, ducked, kind, state }: PracticePage) {
  if (widget) return teacher || site;
  if (ducked) return t('media.practicePageDucked');
  return kind === 'watch' && state === 'loading' ? t('media.watchPageBrowsing', { site }) : teacher;
}

/** The line above the title on the Now tab. */
export function kickerText(t: Translate, { state, kind, site, ducked }: PracticePage): string {
  const isWatch = kind === 'watch';
  if (state === 'loading') return isWatch ? t('media.watchPageBrowsing', { site }) : t('media.practicePageLoading');
  if (state === 'nomedia') return t('media.practicePageNoMedia');
  // This has to come before the check for a paused page, or a ducked page that is not playing
  // would read as simply paused.
  if (ducked) return t('media.practicePageDucked');
  if (state !== 'playing') return t('media.paused');
  return t(isWatch ? 'media.watchPageWatching' : 'media.title');
}
