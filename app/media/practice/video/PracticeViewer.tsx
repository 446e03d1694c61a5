import { useEffect, useEffectEvent, useRef } from 'react';
import { sendPracticeAction } from '~/core/api/media/practice';
import { applyPlayerMessage, newPlayerState, playerStates } from '~/files/video/player';
import { videoFrom, youtubeEmbedUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { MediaViewer } from '~/files/viewer/MediaViewer';
import { useTranslate } from '~/i18n/runtime';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { onPageVisibility } from '~/lib/dom/visibility';
import type { PracticeVideo } from '~/media/practice/usePracticeActions';

const playerOrigins = ['https://www.youtube.com', 'https://www.youtube-nocookie.com'];
const askEveryMs = 1_500;
const listening = JSON.stringify({ event: 'listening', id: 1, channel: 'widget' });

/** Follows the video site's player in a frame. `playingAt` is its last reported second, while it plays. */
function followEmbed(frame: () => HTMLIFrameElement | null, start: number) {
  const record = { ...newPlayerState(), time: start };
  const onMessage = ({ source, origin, data }: MessageEvent) => {
    if (source === frame()?.contentWindow && playerOrigins.includes(origin))
      applyPlayerMessage(record, data, Date.now());
  };
  // To any origin, because the player may move from one of its hosts to the other. The message tells nothing.
  const timer = setInterval(() => frame()?.contentWindow?.postMessage(listening, '*'), askEveryMs);
  window.addEventListener('message', onMessage);
  return {
    playingAt: () => (record.state === playerStates.PLAYING ? record.time : undefined),
    stop() {
      clearInterval(timer);
      window.removeEventListener('message', onMessage);
    },
  };
}

interface PracticeViewerProps {
  video: PracticeVideo;
  onError: (failure: unknown) => void;
  onClose: () => void;
}

/** A practice's video. When the page is hidden while it plays, the server plays on from that second. */
export function PracticeViewer({ video, onError, onClose }: PracticeViewerProps) {
  const t = useTranslate();
  const frame = useRef<HTMLIFrameElement>(null);
  const element = useRef<HTMLVideoElement>(null);
  const copyUrl = useObjectUrl('copy' in video ? video.copy : undefined);
  const { id, title, start } = video;
  const youtubeId = 'youtubeId' in video ? video.youtubeId : undefined;
  const link = 'link' in video ? video.link : copyUrl;

  const handOver = useEffectEvent((embedAt: number | undefined) => {
    const own = element.current;
    const at = own && !own.paused && !own.ended ? own.currentTime : embedAt;
    if (at === undefined) return;
    own?.pause();
    // The viewer has a history entry of its own.
    history.back();
    onClose();
    sendPracticeAction({ action: 'play', id, at: Math.floor(at) }).catch(onError);
  });
  useEffect(() => {
    const embed = youtubeId ? followEmbed(() => frame.current, start) : undefined;
    const unsubscribe = onPageVisibility((visible) => visible || handOver(embed?.playingAt()));
    return () => {
      unsubscribe();
      embed?.stop();
    };
  }, [youtubeId, start]);

  if (youtubeId) {
    const open = { label: t('composer.openInYouTube'), url: youtubeWatchUrl(youtubeId, start) };
    const src = youtubeEmbedUrl(youtubeId, start, location.origin);
    return <MediaViewer alt={title} caption={title} embed={{ src, frame, open }} onClose={onClose} />;
  }
  return (
    <MediaViewer alt={title} caption={title} onClose={onClose}>
      {link && (
        // biome-ignore lint/a11y/useMediaCaption: the videos are other people's files, which bring no captions
        <video
          ref={element}
          src={videoFrom(link, start)}
          aria-label={title}
          controls
          playsInline
          preload="metadata"
          data-testid="viewer-video"
        />
      )}
    </MediaViewer>
  );
}
