import { useEffect, useRef, useState } from 'react';
import {
  addPractice,
  type PracticeCatalog,
  type PracticeItem,
  playPracticeItem,
  removedWith,
  removePractice,
  watchPracticeItem,
} from '~/core/api/media/practice';
import { soon } from '~/core/api/media/transport';
import { openLink } from '~/core/native/links';
import { logSilentTap } from '~/core/native/mediaTrail';
import { isWebAddress } from '~/core/native/webAddress';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import type { Id } from '~/lib/data/fields';
import { sleep } from '~/lib/time';
import { usePlayer } from '~/media/player/MusicPlayer';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { openPracticePage, showPracticeWidget } from './page/practicePage';
import type { PracticeListState } from './usePracticeList';
import { listOfflineVideos, readOfflineVideo, removeOfflineVideo } from './video/offlineVideos';

/** What the viewer plays: a copy on this device, a video of the video site, or a link. `start` is in seconds. */
export type PracticeVideo = { id: Id; title: string; start: number } & (
  | { copy: Blob }
  | { youtubeId: string }
  | { link: string }
);

/** How long a stored copy waits for the second at which it starts. */
const startWithinMs = 1_500;

/** Asks the server where a practice's video is and where it starts. A stored copy comes first, and needs no answer. */
async function findVideo({ id, title }: PracticeItem): Promise<PracticeVideo | undefined> {
  const copy = await readOfflineVideo(id);
  if (copy) {
    const answer = await Promise.race([watchPracticeItem(id).catch(() => undefined), sleep(startWithinMs)]);
    return { id, title, start: answer?.start_s ?? 0, copy };
  }
  const { youtube_id: youtubeId, video: link, start_s: start } = await watchPracticeItem(id);
  if (youtubeId) return { id, title, start, youtubeId };
  return link ? { id, title, start, link } : undefined;
}

interface Host {
  catalog: PracticeCatalog;
  take: PracticeListState['take'];
  /** A site's widget has opened, which shows on the Now tab. */
  onWidget: () => void;
}

/** Once their server has removed practices, nothing else leads to their copies on this device. */
async function removeWithCopies(id: Id, { catalog, take }: Host): Promise<void> {
  const gone = removedWith(id, catalog).map((item) => item.id);
  await take(removePractice(id));
  const copies = (await listOfflineVideos()).filter((video) => gone.includes(video.id));
  await Promise.all(copies.map((video) => removeOfflineVideo(video.id)));
}

/** The server plays every practice itself, except those that only their own site can play. */
async function playPractice(item: PracticeItem, { catalog, onWidget }: Host, isAwaited: () => boolean): Promise<void> {
  const { id, title, teacher } = item;
  const answer = await playPracticeItem(id);
  if (item.source !== 'embed' || !isAwaited()) return;
  const page = answer.page || item.page;
  const widget = answer.embed || item.embed;
  if (catalog.embed_play === 'page' && page) await openPracticePage({ id, page, title, teacher });
  else if (isWebAddress(widget)) {
    showPracticeWidget({ id, widget, page, title, teacher });
    onWidget();
  } else if (page) openLink(page);
}

/** The taps of the practice tab that wait for the server, of which one runs at a time, and its note line. */
export function usePracticeActions(host: Host) {
  const t = useTranslate();
  const { take } = host;
  const player = usePlayer();
  const action = useAction();
  const [video, setVideo] = useState<PracticeVideo>();
  const follow = useFollow();
  const opening = useRef<Followed>(undefined);
  useEffect(() => () => opening.current?.leave(), []);

  /** Resolves to false when another tap is still pending. */
  const run = (name: string, job: () => Promise<unknown>, tried?: string) =>
    action.run(name, () => player.attempt(job, tried));
  /** Runs what opens a practice. After 5 s another can be opened in its place; otherwise a late answer still counts. */
  const open = (item: PracticeItem, job: (isAwaited: () => boolean) => Promise<unknown>) =>
    run(rowName(item), () => {
      opening.current?.leave();
      opening.current = follow();
      return soon('/practice', job(opening.current.isAwaited));
    });
  const rowName = ({ id }: PracticeItem) => `row:${id}`;

  return {
    busy: action.busy,

    isPending: (item: PracticeItem) => action.running === rowName(item),
    /** Why a link was refused, or what has worked. It shows beside the form. */
    error: action.error,
    note: action.note,
    setNote: action.setNote,
    video,
    closeVideo: () => setVideo(undefined),
    play: async (item: PracticeItem) => {
      const sent = await open(item, (isAwaited) => {
        const answer = playPractice(item, host, isAwaited).then(player.refresh);
        return item.source === 'embed' ? answer : player.expectStart(answer);
      });
      if (!sent) logSilentTap(`play "${item.title}"`, 'still waiting on the answer to another tap');
    },
    watch: (item: PracticeItem) =>
      open(item, (isAwaited) => findVideo(item).then((found) => isAwaited() && setVideo(found))),
    remove: (id: Id, title: string) => run('remove', () => removeWithCopies(id, host), title),
    /** Resolves to whether the link was added. */
    add: (url: string) =>
      action.run(
        'add',
        async () => {
          const { title } = await take(addPractice({ url }));
          action.setNote(t('media.practiceAdded', { title: title || url }));
        },
        url,
      ),
  };
}

export type PracticeActions = ReturnType<typeof usePracticeActions>;
