import { useEffect, useEffectEvent } from 'react';
import type { PracticeItem } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { keepVideo, saveFailure, waitingVideos } from './waitingVideos';

export interface Keeping {
  /** The server is still getting this practice's video ready. */
  isWaiting: (id: string) => boolean;
  keep: (item: PracticeItem) => Promise<void>;
  onError: (failure: unknown) => void;
}

/** Keeps videos on this device, and tells how that goes, also of those that failed while another page was open. */
export function useKeeping(onNote: (text: string) => void, onError: (failure: unknown) => void): Keeping {
  const t = useTranslate();
  const waiting = useStore(waitingVideos);
  const failure = useStore(saveFailure);
  const showFailure = useEffectEvent(() => {
    onError(failure);
    saveFailure.set(undefined);
  });
  useEffect(() => {
    if (failure) showFailure();
  }, [failure]);

  const keep = async (item: PracticeItem) => {
    const isReady = await keepVideo(item);
    if (!isReady) onNote(t('media.practiceKeeping', { title: item.title }));
  };
  return {
    isWaiting: (id) => waiting.includes(id),
    keep: (item) => keep(item).catch(onError),
    onError,
  };
}
