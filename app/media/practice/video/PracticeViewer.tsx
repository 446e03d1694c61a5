import { useEffect, useEffectEvent, useRef } from 'react';
import { sendPracticeAction } from '~/core/api/media/practice';
import { videoFrom, youtubeEmbedUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { MediaViewer } from '~/files/viewer/MediaViewer';
import { useTranslate } from '~/i18n/runtime';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { onPageVisibility } from '~/lib/dom/visibility';
import type { PracticeVideo } from './findVideo';
import { followEmbed } from './followEmbed';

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
