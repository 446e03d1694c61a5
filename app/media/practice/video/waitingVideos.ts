import { keepPracticeItem, type PracticeItem } from '~/core/api/media/practice';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { startPoller } from '~/lib/async/poller';
import { saveOfflineVideo } from './offlineVideos';

const pollMs = 10_000;

/** The ids of the practices whose videos the server is still getting ready. */
export const waitingVideos = serverStore<readonly string[]>([]);

/** Why a video could not be saved, until a page has shown it. */
export const saveFailure = serverStore<unknown>(undefined);

/**
 * Has the server get a practice's video ready, and saves it once it is, whichever page is open by then. Resolves to
 * whether it was ready at once; rejects if the server can't be asked.
 */
export function keepVideo({ id, title }: PracticeItem): Promise<boolean> {
  const isSameServer = sameServerCheck();
  waitingVideos.set((ids) => [...ids, id]);
  return new Promise((resolve, reject) => {
    let hasBegun = false;
    const stop = () => {
      poller.stop();
      if (isSameServer()) waitingVideos.set((ids) => ids.filter((other) => other !== id));
    };
    const ask = async () => {
      const { kept, video } = await keepPracticeItem(id);
      hasBegun = true;
      const isReady = kept === 'ready' && video !== '';
      if (isReady) stop();
      if (isReady && isSameServer()) saveOfflineVideo(id, title, video).catch(saveFailure.set);
      resolve(isReady);
    };
    const poll = async () => {
      if (!isSameServer()) return stop();
      await ask().catch((failure) => {
        // Once the server has begun, a question that gets lost changes nothing.
        if (hasBegun) return;
        stop();
        reject(failure);
      });
    };
    const poller = startPoller(poll, () => pollMs, { whileHidden: true });
  });
}
