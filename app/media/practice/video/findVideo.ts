import { type PracticeItem, watchPracticeItem } from '~/core/api/media/practice';
import { sleep } from '~/lib/time';
import { readOfflineVideo } from './offlineVideos';

/** What the viewer plays: a copy on this device, a video of the video site, or a link. `start` is in seconds. */
export type PracticeVideo = { id: string; title: string; start: number } & (
  | { copy: Blob }
  | { youtubeId: string }
  | { link: string }
);

/** How long a stored copy waits for the second at which it starts. */
const startWithinMs = 1_500;

/** Asks the server where a practice's video is and where it starts. A stored copy comes first, and needs no answer. */
export async function findVideo({ id, title }: PracticeItem): Promise<PracticeVideo | undefined> {
  const copy = await readOfflineVideo(id);
  if (copy) {
    const answer = await Promise.race([watchPracticeItem(id).catch(() => undefined), sleep(startWithinMs)]);
    return { id, title, start: answer?.start_s ?? 0, copy };
  }
  const { youtube_id: youtubeId, video: link, start_s: start } = await watchPracticeItem(id);
  if (youtubeId) return { id, title, start, youtubeId };
  return link ? { id, title, start, link } : undefined;
}
