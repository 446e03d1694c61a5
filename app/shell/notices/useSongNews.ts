import { useEffect, useEffectEvent } from 'react';
import { useLocation } from 'react-router';
import { fetchMusicState } from '~/core/api/media/music';
import { useFeature } from '~/core/net/features/featureHooks';
import { useCurrentPairingKey, usePaired } from '~/core/pairing/pairingHooks';
import { startPoller } from '~/lib/async/poller';
import { isPageVisible } from '~/lib/dom/visibility';
import { useTimedState } from '~/lib/useTimedState';
import { songOf } from './songOf';

const askEveryMs = 10_000;
const shownMs = 8_000;
const quietPaths = ['/media', '/pairing', '/welcome'];

/**
 * Notifies of each song that starts after the first poll, while the page is visible. Returns an unsubscribe function.
 */
function followSongs(notify: (text: string) => void): () => void {
  let last: string | undefined;

  async function ask(signal: AbortSignal): Promise<void> {
    const song = songOf(await fetchMusicState(signal));
    if (signal.aborted || !isPageVisible()) return;
    if (song && last !== undefined && song.key !== last) notify(song.text);
    last = song?.key ?? '';
  }

  return startPoller(ask, () => askEveryMs).stop;
}

/** Returns the song that has just started, for a few seconds, and its setter. Inactive on the media page. */
export function useSongNews() {
  const [song, show] = useTimedState<string>(shownMs);
  const { pathname } = useLocation();
  const server = useCurrentPairingKey();
  const offered = useFeature('music');
  const active = usePaired() && offered && !quietPaths.includes(pathname);
  const notify = useEffectEvent(show);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another server plays other songs
  useEffect(() => (active ? followSongs((text) => notify(text)) : undefined), [active, server]);
  return [active ? song : undefined, show] as const;
}
