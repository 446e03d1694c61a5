import { useState } from 'react';
import { errorText } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { findDownload } from '~/media/player/downloads/downloads';
import { youtubeIdOf } from '~/media/player/mediaNames';
import { useMediaDownloads } from '~/media/player/usePlayer';
import type { AboutItem } from './aboutItem';
import { type DownloadState, downloadLine } from './downloadLine';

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
    action.run('download', async () => {
      setError('');
      await onDownload?.().then(
        ({ fetching, downloaded }) => setAnswer((fetching && 'started') || (downloaded && 'here') || 'not'),
        (failure) => setError(t('media.aboutDownloadFailed', { error: errorText(failure) })),
      );
    });
  return {
    line: downloadLine(t, item, { running, seen, answer }),
    start: onDownload && isLink && !seen && !answer ? start : undefined,
    asking: action.busy,
  };
}
