import { useEffect, useEffectEvent, useRef } from 'react';
import { playPracticeItem } from '~/core/api/media/practice';
import { videoFrom } from '~/files/video/videoLinks';
import { MediaViewer } from '~/files/viewer/MediaViewer';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { usePlayer } from '~/media/player/MusicPlayer';
import type { PracticeVideo } from '~/media/practice/usePracticeActions';
import { useYoutubeEmbed } from '~/media/ui/useYoutubeEmbed';

/**
 * A practice's video. When the page is hidden while it plays, the server plays on from that second. Without the server it
 * stays here, paused.
 */
export function PracticeViewer({ video, onClose }: { video: PracticeVideo; onClose: () => void }) {
  const player = usePlayer();
  const element = useRef<HTMLVideoElement>(null);
  const copyUrl = useObjectUrl('copy' in video ? video.copy : undefined);
  const { id, title, start } = video;
  const youtube = useYoutubeEmbed('youtubeId' in video ? video.youtubeId : undefined, start);
  const link = 'link' in video ? video.link : copyUrl;

  const playingAt = () => {
    const own = element.current;
    if (!own) return youtube.playingAt();
    return own.paused || own.ended ? undefined : own.currentTime;
  };
  const handOver = useEffectEvent(async (isOpen: () => boolean) => {
    const at = playingAt();
    if (at === undefined) return;
    element.current?.pause();
    youtube.pause();
    try {
      await playPracticeItem(id, Math.floor(at));
      if (!isOpen()) return;
      // Who came back before the answer may have gone on here.
      if (isPageVisible() && playingAt() !== undefined) return void (await player.send('pause'));
      // The viewer has a history entry of its own.
      history.back();
      onClose();
    } catch (failure) {
      player.fail(failure);
    }
  });
  useEffect(() => {
    let isOpen = true;
    const unsubscribe = onPageVisibility((visible) => visible || void handOver(() => isOpen));
    return () => {
      isOpen = false;
      unsubscribe();
    };
  }, []);

  return (
    <MediaViewer alt={title} caption={title} embed={youtube.embed} onClose={onClose}>
      {link && (
        // biome-ignore lint/a11y/useMediaCaption: the videos are other people's files, which bring no captions
        <video
          ref={element}
          src={videoFrom(link, start)}
          aria-label={title}
          controls
          playsInline
          autoPlay
          preload="metadata"
          data-testid="viewer-video"
        />
      )}
    </MediaViewer>
  );
}
