import { useEffect } from 'react';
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

/** Keeps practice videos on this device. */
export function useKeeping(onNote: (text: string) => void, onError: (failure: unknown) => void): Keeping {
  const t = useTranslate();
  const waiting = useStore(waitingVideos);
  const keep = async (item: PracticeItem) => {
    const isReady = await keepVideo(item);
    if (!isReady) onNote(t('media.practiceKeeping', { title: item.title }));
  };
  return {
    isWaiting: (id) => waiting.some((video) => video.id === id),
    keep: (item) => keep(item).catch(onError),
    onError,
  };
}

/** Tells why a video could not be saved, also one that failed while another page was open. */
export function useSaveFailure(onError: (failure: unknown) => void): void {
  const failure = useStore(saveFailure);
  useEffect(() => {
    if (!failure) return;
    onError(failure);
    saveFailure.set(undefined);
  }, [failure, onError]);
}
