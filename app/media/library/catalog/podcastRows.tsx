/*
 * Draws podcast shows and episodes as rows for the lists and the podcast sheet. A show row only
 * reports the tap. Episode rows start playback themselves: all of them share one action, so one
 * start runs at a time, and the pressed episode's url decides under which row its note appears.
 * Taps that cannot play anything are logged instead of being dropped.
 */
import { Play } from 'lucide-react';
import { Fragment, useState } from 'react';
import { type PodcastEpisode, type PodcastShow, playEpisode } from '~/core/api/media/podcasts';
import { soon } from '~/core/api/media/transport';
import { logSilentTap } from '~/core/native/mediaTrail';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { dotted } from '~/lib/text';
import { useMediaRefresh } from '~/media/player/MusicPlayer';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { catalogDate, minutesText } from '~/media/ui/times';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { showKey } from './podcastRules';
import './podcasts.css';

/**
 * Rows are keyed by showKey, so the shows passed in must differ in it. The lists that page through
 * shows join them by the same key.
 */
export function ShowRows({ shows, onOpen }: { shows: PodcastShow[]; onOpen: (show: PodcastShow) => void }) {
  const t = useTranslate();
  return (
    <MediaRows>
      {shows.map((show) => (
        <MediaRow
          key={showKey(show)}
          testId="podcast-show-row"
          art={<MediaArt src={show.art} kind="podcast" />}
          title={show.title}
          titleKey={{ onClick: () => onOpen(show) }}
          sub={dotted(show.author, show.genre, show.following && t('media.podcastFollowingMark'))}
        />
      ))}
    </MediaRows>
  );
}

/**
 * Whether `feed` is given decides two things: where an episode is played from, and whether its row
 * names the show.
 */
interface EpisodeRowsProps {
  episodes: PodcastEpisode[];
  /** The feed of the one show that they belong to. Without it, each episode names its own show and feed. */
  feed?: string;
}

/** Episodes to play. A title unfolds its description. */
export function EpisodeRows({ episodes, feed: showFeed }: EpisodeRowsProps) {
  const t = useTranslate();
  const refreshPlayer = useMediaRefresh();
  // Shared by all rows. Its `running` holds the url that was passed to `run`, which is how a row
  // knows that it is the busy one.
  const playing = useAction({ quiet: true });
  // One url, so unfolding an episode folds the one before.
  const [unfolded, setUnfolded] = useState<string>();
  // The episode whose row carries the note. It changes only when a tap is acted on or lacks a
  // feed, so a tap ignored as busy leaves the note where it is.
  const [pressed, setPressed] = useState<string>();
  const namesShows = showFeed === undefined;
  const feedOf = (episode: PodcastEpisode) => showFeed ?? episode.feed;

  // The missing feed is checked first, so that case explains itself even while another episode is
  // starting.
  const play = (episode: PodcastEpisode) => {
    const { title, show, url } = episode;
    const feed = feedOf(episode);
    const tap = `play "${title}"`;
    if (!feed) {
      logSilentTap(namesShows && show ? `${tap} (${show})` : tap, 'the episode came with no feed to play it from');
      setPressed(url);
      playing.setError(t('media.podcastNoFeed', { title }));
    } else if (playing.busy) {
      logSilentTap(tap, 'still waiting on the answer to the last tap');
    } else {
      setPressed(url);
      // Runs only after playEpisode has succeeded, so a failed start neither refreshes the player
      // nor claims that the episode plays.
      const begun = () => {
        refreshPlayer();
        playing.setNote(t('media.discoverPlaying', { title }));
      };
      void playing.run(url, () => soon('/podcasts', playEpisode(feed, url).then(begun)));
    }
  };

  return (
    <MediaRows className="podcast-episodes">
      {episodes.map((episode) => {
        // The url serves as row key, unfolded mark and pressed mark, so it must be unique within
        // the list.
        const { url, title, show, published, duration_s, description } = episode;
        const isOpen = url === unfolded;
        return (
          <Fragment key={url}>
            <MediaRow
              testId="podcast-episode"
              title={title}
              titleKey={{ 'aria-expanded': isOpen, onClick: () => setUnfolded(isOpen ? undefined : url) }}
              sub={dotted(namesShows && show, catalogDate(published), minutesText(t, duration_s))}
            >
              <Key
                look="icon"
                aria-busy={playing.running === url}
                // Not `waits`: a tap that it ignores is logged.
                aria-disabled={playing.busy || !feedOf(episode)}
                aria-label={t('media.discoverPlay', { title })}
                data-testid="podcast-episode-play"
                onClick={() => play(episode)}
              >
                <Play size="0.85em" fill="currentColor" aria-hidden />
              </Key>
            </MediaRow>
            {url === pressed && (
              <li className="episode-note">
                <ActionNote of={playing} testId="podcast-note" />
              </li>
            )}
            {isOpen && (
              <li className="episode-about" data-testid="podcast-episode-about">
                {description || t('media.podcastNoDescription')}
              </li>
            )}
          </Fragment>
        );
      })}
    </MediaRows>
  );
}
