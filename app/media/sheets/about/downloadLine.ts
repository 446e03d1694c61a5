import type { MediaDownload } from '~/core/api/media/music';
import type { Translate } from '~/i18n/runtime';
import type { AboutItem } from './aboutItem';

const answerTexts = {
  started: 'media.aboutDownloadingNow',
  here: 'media.aboutAlreadyDownloaded',
  not: 'media.aboutDownloadNotStarted',
} as const;

/** What the sheet knows about the download of its item. */
export interface DownloadState {
  /** The download that runs now. */
  running?: MediaDownload;
  /** One was seen running while the sheet was open. */
  seen: boolean;
  /** What the server said when it was asked to download. */
  answer?: keyof typeof answerTexts;
}

/** Says where a podcast link plays from; empty for other items. */
export function downloadLine(t: Translate, item: AboutItem, { running, seen, answer }: DownloadState): string {
  if (running?.pct !== undefined) return t('media.aboutDownloading', { pct: Math.round(running.pct) });
  if (running) return t('media.aboutDownloadingNow');
  if (seen) return t('media.aboutDownloaded');
  if (answer) return t(answerTexts[answer]);
  if (item.downloaded === false) return t('media.aboutFromLink');
  return item.downloaded && String(item.link || item.id).startsWith('podcast-link:') ? t('media.aboutOnServer') : '';
}
