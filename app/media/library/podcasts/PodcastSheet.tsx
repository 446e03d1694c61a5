/*
 * Keeps a trail of visited shows inside one sheet, so that a show can lead to its author or to
 * other shows and Back retraces the steps. The trail holds the shows opened after the first; its
 * last entry is on screen, or the first show while the trail is empty. An open author covers the
 * current show without joining the trail.
 */
import { useState } from 'react';
import { discoverPodcasts, type PodcastShow } from '~/core/api/media/podcasts';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { PodcastShowSheet } from './PodcastShowSheet';
import { ShowRows } from './ShowRows';
import './podcasts.css';

function AuthorShows({ author, onOpen }: { author: string; onOpen: (show: PodcastShow) => void }) {
  const t = useTranslate();
  const load = useLoad(author, (signal) => discoverPodcasts('author', { q: author }, signal));
  const shows = load.data?.items ?? [];
  return (
    <div>
      <LoadState of={load} empty={shows.length === 0 && t('media.podcastNone')} />
      <ShowRows shows={shows} onOpen={onOpen} />
    </div>
  );
}

interface PodcastSheetProps {
  show: PodcastShow;
  /** Called when that show is followed or unfollowed. */
  onFollow: (following: boolean) => void;
  onClose: () => void;
}

/** A show, from which the user can go on to its author and to shows like it, and back again. */
export function PodcastSheet({ show: first, onFollow, onClose }: PodcastSheetProps) {
  const t = useTranslate();
  const [later, setLater] = useState<PodcastShow[]>([]);
  const [author, setAuthor] = useState<string>();
  const show = later.at(-1) ?? first;
  const open = (next: PodcastShow) => {
    // Without this the author's list would stay in front of the show just picked from it. It also
    // means that Back from that show leads to the show before it, not to the list.
    setAuthor(undefined);
    setLater([...later, next]);
  };
  // Closes an open author first and leaves the trail alone. Otherwise it drops the last show: with
  // A first and [B, C] in the trail, C gives way to B, then B to A.
  const back = () => (author ? setAuthor(undefined) : setLater(later.slice(0, -1)));
  const title = author ? (
    <span data-testid="podcast-author-title">{t('media.podcastByAuthor', { name: author })}</span>
  ) : (
    <span data-testid="podcast-sheet-title">{show.title}</span>
  );

  // The length of the trail is the key below, so each step mounts a fresh show sheet. Only the
  // first show gets `onFollow`, because the caller's callback is about that one.
  return (
    <Sheet
      label={show.title}
      className="podcast-sheet"
      testId="podcast-sheet"
      title={title}
      onBack={author || later.length > 0 ? back : undefined}
      backTestId="podcast-back"
      onClose={onClose}
    >
      {author ? (
        <AuthorShows author={author} onOpen={open} />
      ) : (
        <PodcastShowSheet
          key={later.length}
          listed={show}
          onFollow={later.length === 0 ? onFollow : undefined}
          onAuthor={setAuthor}
          onOpen={open}
        />
      )}
    </Sheet>
  );
}
