import { useState } from 'react';
import { keepPracticeItem, type PracticeItem } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useSettled } from '~/lib/useSettled';
import { saveOfflineVideo } from './offlineVideos';

const pollMs = 10_000;

export interface Keeping {
  /** The server is still getting this practice's video ready. */
  isWaiting: (id: string) => boolean;
  keep: (item: PracticeItem) => Promise<void>;
  onError: (failure: unknown) => void;
}

/** Has the server get videos ready, waits for them, and downloads each when it is. */
export function useKeeping(onNote: (text: string) => void, onError: (failure: unknown) => void): Keeping {
  const t = useTranslate();
  const [waiting, setWaiting] = useState<PracticeItem[]>([]);

  /** Resolves to whether the video was ready. */
  const downloadIfReady = async ({ id, title }: PracticeItem) => {
    const { kept, video } = await keepPracticeItem(id);
    if (kept !== 'ready' || !video) return false;
    setWaiting((items) => items.filter((item) => item.id !== id));
    saveOfflineVideo(id, title, video).catch(onError);
    return true;
  };
  const wait = (item: PracticeItem) => {
    setWaiting((items) => [...items.filter(({ id }) => id !== item.id), item]);
    onNote(t('media.practiceKeeping', { title: item.title }));
  };

  // The poller runs at once, and the tap has only just asked.
  const hasWaited = useSettled(waiting.length > 0, pollMs);
  usePoller(
    () => Promise.allSettled(waiting.map(downloadIfReady)),
    () => pollMs,
    { enabled: hasWaited && waiting.length > 0 },
  );

  return {
    isWaiting: (id) => waiting.some((item) => item.id === id),
    keep: (item) => downloadIfReady(item).then((ready) => (ready ? undefined : wait(item)), onError),
    onError,
  };
}
