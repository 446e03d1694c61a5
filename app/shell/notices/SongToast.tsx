import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { fetchMusicState, type MusicState } from '~/core/api/media/music';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer } from '~/core/net/routing/byServer';
import { shownServer } from '~/core/net/routing/serviceServers';
import { usePaired } from '~/core/servers/pairingHooks';
import { formatSentence } from '~/i18n/formatSentence';
import { useTranslate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { useTimedState } from '~/lib/clock';
import { isPageVisible } from '~/lib/dom/visibility';
import { StackToast } from './StackToast';

/** A song's toast text. Songs with the same key are the same. */
interface Song {
  key: string;
  text: string;
}

/** What the server's player plays; nothing while it is empty or cannot be read. */
export function songOf({ now }: Pick<MusicState, 'now'>): Song | undefined {
  const identity = now?.pos_ms === undefined ? '' : now.media_id || now.uri || now.title;
  if (!now || !identity) return undefined;
  const song = now.song || now.title || now.uri;
  const text = now.chapter || (now.artist ? `${now.artist} — ${song}` : song);
  return { key: `${identity}\n${now.chapter}`, text };
}

const askEveryMs = 10_000;
const shownMs = 8_000;
const quietPaths = ['/media', '/pairing', '/welcome'];

/**
 * Notifies of each song that starts after the first poll, while the page is visible. Returns an unsubscribe function.
 */
function followSongs(notify: (text: string) => void): () => void {
  let last: { server: string; key?: string } | undefined;

  async function ask(signal: AbortSignal): Promise<void> {
    const song = songOf(await fetchMusicState(signal));
    if (signal.aborted || !isPageVisible()) return;
    const server = shownServer('/music');
    // Another server plays other songs.
    const isSamePlayer = last && isSameServer(last.server, server);
    if (song && isSamePlayer && song.key !== last?.key) notify(song.text);
    last = { server, key: song?.key };
  }

  return startPoller(ask, () => askEveryMs).stop;
}

/** Returns the song that has just started, for a few seconds, and its setter. Inactive on the media page. */
export function useSongNews() {
  const [song, show] = useTimedState<string>(shownMs);
  const { pathname } = useLocation();
  const offered = useFeature('music');
  const active = usePaired() && offered && !quietPaths.includes(pathname);
  const notify = useEffectEvent(show);
  useEffect(() => (active ? followSongs((text) => notify(text)) : undefined), [active]);
  return [active ? song : undefined, show] as const;
}

interface SongToastProps {
  text: string;
  more?: ReactNode;
  onClose: () => void;
}

/** Says what song has begun. */
export function SongToast({ text, more, onClose }: SongToastProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const open = () => {
    onClose();
    void navigate('/media');
  };
  return (
    <StackToast className="song-toast" onDismiss={onClose} more={more}>
      <button
        type="button"
        className="notice-open"
        aria-label={formatSentence(
          t('common.labelled', { label: t('media.title'), value: text }),
          t('notice.openMedia'),
        )}
        onClick={open}
      >
        <span aria-hidden="true">♪</span> {text}
      </button>
    </StackToast>
  );
}
