import { useEffect, useRef, useState } from 'react';
import { applyPlayerMessage, newPlayerState, playerStates, postPlayerCommand } from '~/files/video/player';
import { youtubeEmbedUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { useTranslate } from '~/i18n/runtime';

const playerOrigins = ['https://www.youtube.com', 'https://www.youtube-nocookie.com'];
const askEveryMs = 1_500;
const listening = JSON.stringify({ event: 'listening', id: 1, channel: 'widget' });

/** The video site's player for a `MediaViewer`. Its key goes on at the site from the second that was reached here. */
export function useYoutubeEmbed(id: string | undefined, start: number) {
  const t = useTranslate();
  const frame = useRef<HTMLIFrameElement>(null);
  const record = useRef({ ...newPlayerState(), time: start });
  const [reached, setReached] = useState(start);

  useEffect(() => {
    if (!id) return;
    const onMessage = ({ source, origin, data }: MessageEvent) => {
      if (source !== frame.current?.contentWindow || !playerOrigins.includes(origin)) return;
      applyPlayerMessage(record.current, data, Date.now());
      const { state, time } = record.current;
      // Before it has played it is at 0, wherever it will start.
      if (state === playerStates.PLAYING || state === playerStates.PAUSED) setReached(Math.floor(time));
    };
    // To any origin, because the player may move from one of its hosts to the other. The message tells nothing.
    const timer = setInterval(() => frame.current?.contentWindow?.postMessage(listening, '*'), askEveryMs);
    window.addEventListener('message', onMessage);
    return () => {
      clearInterval(timer);
      window.removeEventListener('message', onMessage);
    };
  }, [id]);

  const pause = () => {
    postPlayerCommand(frame.current, 'pauseVideo');
    // The page may be hidden before the player has told.
    applyPlayerMessage(record.current, { event: 'onStateChange', info: playerStates.PAUSED }, Date.now());
  };
  return {
    embed: id
      ? {
          src: youtubeEmbedUrl(id, start, location.origin),
          frame,
          open: { label: t('composer.openInYouTube'), url: youtubeWatchUrl(id, reached), before: pause },
        }
      : undefined,
    /** The player's last reported second, while it plays. */
    playingAt: () => (record.current.state === playerStates.PLAYING ? record.current.time : undefined),
    pause,
  };
}
