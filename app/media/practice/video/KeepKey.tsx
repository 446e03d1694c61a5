/*
 * Ties a practice's save key to two shared stores: the videos this tab waits for the server to get
 * ready, and the copies saved or downloading here. `useKeeping` starts and removes copies and
 * reaches the key as `keeping`, while `KeepKey` reads the state of the download itself. A tap
 * leads through `keepVideo` from waiting to saving to saved, and the key redraws as the stores
 * change.
 */
import { CircleCheck, Download, Hourglass } from 'lucide-react';
import { useState } from 'react';
import type { PracticeItem } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { useMediaDownloads, usePlayer } from '~/media/player/MusicPlayer';
import { downloadPctText, findDownload } from '~/media/player/playback';
import { Sheet } from '~/shell/overlay/Sheet';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { ProgressRing } from '~/shell/ui/feedback/ProgressRing';
import { Key } from '~/shell/ui/Key';
import { isInView, removeOfflineVideo, useOfflineVideos } from './offlineVideos';
import { keepVideo, waitingVideos } from './waitingVideos';

/** Keeps practice videos on this device. */
export function useKeeping() {
  const t = useTranslate();
  const { attempt } = usePlayer();
  const waiting = useStore(waitingVideos);
  // Never cleared: `note` goes by itself once this practice is no longer waiting.
  const [last, setLast] = useState<PracticeItem>();
  // Another server may use the same id, so the server has to match too.
  const isWaiting = (id: Id) => waiting.some((video) => video.id === id && isInView(video));
  const keep = async (item: PracticeItem) => {
    // Resolves with the server's first answer, not when the video is saved. The wait and the
    // download go on in `waitingVideos`, even without this component.
    const isReady = await keepVideo(item);
    if (!isReady) setLast(item);
  };
  return {
    /** The server is still getting this practice's video ready. */
    isWaiting,
    /** What the last video waits for, until it is saved. */
    note: last && isWaiting(last.id) && t('media.practiceKeeping', { title: last.title }),
    keep: (item: PracticeItem) => attempt(() => keep(item), item.title),
    remove: ({ id, title }: PracticeItem) => attempt(() => removeOfflineVideo(id), title),
  };
}

export type Keeping = ReturnType<typeof useKeeping>;

const Ring = ({ percent, testId }: { percent: number | undefined; testId?: string }) => (
  <ProgressRing percent={percent}>
    <small data-testid={testId}>{downloadPctText(percent)}</small>
  </ProgressRing>
);

/** How far the server has fetched a video, where it tells. */
function ServerProgress({ videoId }: { videoId: string }) {
  const download = findDownload(useMediaDownloads(), videoId, 'practice');
  return download ? <Ring percent={download.pct} testId="practice-keep-pct" /> : <Hourglass size="1em" aria-hidden />;
}

/** Saves a practice's video on this device and shows how far that is; once it is saved, removes it. */
export function KeepKey({ item, keeping }: { item: PracticeItem; keeping: Keeping }) {
  const t = useTranslate();
  const { id, title } = item;
  const [asking, setAsking] = useState(false);
  const isSaved = useOfflineVideos(({ saved }) => isInView(saved.get(id)));
  const isSaving = useOfflineVideos(({ saving }) => saving.has(id));
  const percent = useOfflineVideos(({ saving }) => {
    const fraction = saving.get(id);
    // Rounded down, so that 100 shows only once everything has arrived: 0.996 gives 99. An unknown
    // size stays undefined, and 0 stays 0.
    return fraction && Math.floor(fraction * 100);
  });
  const isWaiting = keeping.isWaiting(id);
  const label = t(isSaved ? 'media.practiceSavedOffline' : 'media.practiceSaveOffline', { title });
  const question = t('media.practiceRemoveOffline', { title });

  const face = () => {
    // Has to come first: a video stays in the waiting list until its save has ended, so both hold
    // during the download.
    if (isSaving) return <Ring percent={percent} />;
    if (isSaved) return <CircleCheck size="1em" aria-hidden />;
    // `item.kept` also covers a fetch this tab doesn't wait for. The key can still be tapped then,
    // which makes the tab wait and save.
    const isFetching = isWaiting || item.kept === 'fetching';
    return isFetching ? <ServerProgress videoId={item.youtube_id} /> : <Download size="1em" aria-hidden />;
  };
  const tap = () => {
    // Taps during a wait or a download do nothing, because each call of `keepVideo` starts a
    // poller of its own.
    if (isSaved) setAsking(true);
    else if (!isSaving && !isWaiting) void keeping.keep(item);
  };
  const close = () => setAsking(false);
  const remove = () => {
    // Closes before the deletion has ended. If that fails, the video stays listed and the key
    // stays on.
    close();
    void keeping.remove(item);
  };

  return (
    <>
      <Key
        look="icon"
        className="practice-keep"
        on={isSaved}
        busy={isSaving || isWaiting}
        aria-label={label}
        title={label}
        data-testid="practice-save"
        onClick={tap}
      >
        {face()}
      </Key>
      {asking && (
        <Sheet label={question} title={t('media.practiceRemove')} onClose={close}>
          <Confirm
            danger
            question={question}
            confirmLabel={t('media.practiceRemove')}
            onConfirm={remove}
            onCancel={close}
          />
        </Sheet>
      )}
    </>
  );
}
