/*
 * Lists the video links of a message as cards and gives each the content for its site. A card asks
 * for its link preview only once it has been in view, then passes the result down to a part whose
 * code is loaded separately. Until the preview arrives, that part has to manage without a title.
 */
import { useRef } from 'react';
import { fetchLinkPreview } from '~/core/api/media/mediaLinks';
import { usePageServer } from '~/core/net/pageServer';
import type { VideoLink } from '~/files/video/videoLinks';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { useNearView } from '~/lib/dom/useNearView';
import './video.css';

const LazyFacebookVideo = lazyPart(async () => (await import('./FacebookVideo')).FacebookVideo);
const LazyYoutubeVideo = lazyPart(async () => (await import('./YoutubeVideo')).YoutubeVideo);

function VideoLinkCard({ link }: { link: VideoLink }) {
  const card = useRef<HTMLDivElement>(null);
  const seen = useNearView(card, '0px');
  const server = usePageServer();
  // A null key keeps the load from starting. The server is part of the key, so another server
  // means another request.
  const preview = useLoad(seen ? [link.url, server] : null, () => fetchLinkPreview(link.url, server)).data;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps its keys' clicks from the message
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      ref={card}
      className={`video-link-card ${link.site}`}
      data-testid="video-link-card"
      data-site={link.site}
      onClick={(event) => event.stopPropagation()}
    >
      {link.site === 'youtube' ? (
        <LazyYoutubeVideo link={link} title={preview?.title} seen={seen} />
      ) : (
        <LazyFacebookVideo link={link} preview={preview} />
      )}
    </div>
  );
}

/**
 * The start time belongs to a YouTube key, so one video linked at two moments gets two cards, each
 * with its own playback.
 */
export function VideoLinkCards({ links }: { links: VideoLink[] }) {
  return (
    <div className="video-link-cards">
      {links.map((link) => (
        <VideoLinkCard key={link.site === 'youtube' ? `yt:${link.id}:${link.start}` : `fb:${link.href}`} link={link} />
      ))}
    </div>
  );
}
