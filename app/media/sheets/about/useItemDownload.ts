import { useState } from 'react';
import type { MediaDownload } from '~/core/api/media/music';
import { errorText } from '~/core/model/apiError';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useMediaDownloads } from '~/media/player/MusicPlayer';
import { youtubeIdOf } from '~/media/player/mediaNames';
import { findDownload } from '~/media/player/playback';
import type { AboutItem } from './aboutItem';

const answerTexts = {
  started: 'media.aboutDownloadingNow',
  here: 'media.aboutAlreadyDownloaded',
  not: 'media.aboutDownloadNotStarted',
} as const;

/** What the sheet knows about the download of its item. */
interface DownloadState {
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

/** Follows the download of a podcast link. `start` is there while one can be asked for. */
export function useItemDownload(item: AboutItem, setError: (text: string) => void) {
  const t = useTranslate();
  const action = useAction();
  const downloads = useMediaDownloads();
  const [answer, setAnswer] = useState<DownloadState['answer']>();
  const [seen, setSeen] = useState(false);
  const { onDownload } = item;
  const isLink = item.downloaded === false;
  const running = isLink ? findDownload(downloads, youtubeIdOf(item.uri), 'podcast') : undefined;
  if (running && !seen) setSeen(true);

  const start = () =>
    action.run(
      'download',
      async () => {
        setError('');
        await onDownload?.().then(
          ({ fetching, downloaded }) => setAnswer((fetching && 'started') || (downloaded && 'here') || 'not'),
          (failure) => {
            setError(t('media.aboutDownloadFailed', { error: errorText(failure) }));
            return Promise.reject(failure);
          },
        );
      },
      item.title,
    );
  return {
    line: downloadLine(t, item, { running, seen, answer }),
    start: onDownload && isLink && !seen && !answer ? start : undefined,
    asking: action.busy,
  };
}
