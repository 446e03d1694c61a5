import * as v from 'valibot';
import { keepPracticeItem, type PracticeItem, practiceServer } from '~/core/api/media/practice';
import { errorText, hasNoAnswer } from '~/core/model/apiError';
import { linkedServer, serverKeyAt } from '~/core/net/routing/byServer';
import { dropNewsAbout, tellLate } from '~/core/notices/newsList';
import { onServersChange } from '~/core/servers/serverStore';
import { translate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { id } from '~/lib/data/fields';
import { derivedStore, parseStored, tabText } from '~/lib/store';
import { saveOfflineVideo } from './offlineVideos';

const pollMs = 10_000;

/** `server` is the lasting key of the one that gets it ready. */
const waitingVideo = v.object({ id, title: v.string(), server: v.string() });
type WaitingVideo = v.InferOutput<typeof waitingVideo>;

/** The tab keeps them, so that a reload doesn't end the wait. */
const stored = tabText('mivora.media.practice.waiting');

/** The practices whose videos this tab is to save, until it has. */
export const waitingVideos = derivedStore([stored], () => parseStored(stored.get(), v.array(waitingVideo), []));

const setWaiting = (videos: WaitingVideo[]) => stored.set(videos.length > 0 ? JSON.stringify(videos) : '');

/** The user may be anywhere by the time the server has a video ready. */
const tellUnsaved = (title: string, failure: unknown) =>
  tellLate({
    text: translate('common.labelled', { label: title, value: errorText(failure) }),
    failed: true,
    path: '/media',
    state: { tab: 'practice' },
    about: title,
  });

/**
 * Has the server get a practice's video ready, and saves it once it is, whichever page is open by then. Resolves to
 * whether it was ready at once; rejects if the server can't be asked.
 */
export function keepVideo(
  { id, title }: Pick<PracticeItem, 'id' | 'title'>,
  server = serverKeyAt(practiceServer()),
  hasBegun = false,
): Promise<boolean> {
  const others = () => waitingVideos.get().filter((video) => video.id !== id || video.server !== server);
  setWaiting([...others(), { id, title, server }]);
  dropNewsAbout(title);
  return new Promise((resolve, reject) => {
    const end = () => {
      poller.stop();
      unsubscribe();
      setWaiting(others());
    };
    const ask = async (signal: AbortSignal) => {
      const { kept, video } = await keepPracticeItem(id, linkedServer(server));
      if (signal.aborted) return;
      hasBegun = true;
      const isReady = kept === 'ready' && video !== '';
      resolve(isReady);
      if (!isReady) return;
      await saveOfflineVideo({ id, title, server }, video).catch((failure) => tellUnsaved(title, failure));
      end();
    };
    const poll = (signal: AbortSignal) =>
      ask(signal).catch((error) => {
        // Once the server has begun, a question that gets lost changes nothing.
        if (signal.aborted || (hasBegun && hasNoAnswer({ error }))) return;
        end();
        if (hasBegun) tellUnsaved(title, error);
        else reject(error);
      });
    const poller = startPoller(poll, () => pollMs, { whileHidden: true });
    const unsubscribe = onServersChange(end);
  });
}

const interrupted = [...waitingVideos.get()];

/** Goes on with the videos that were waiting when the page was reloaded. */
export function resumeWaitingVideos(): void {
  for (const video of interrupted.splice(0)) void keepVideo(video, video.server, true);
}
