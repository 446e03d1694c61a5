import { applyPlayerMessage, newPlayerState, playerStates } from '~/files/video/player';

const playerOrigins = ['https://www.youtube.com', 'https://www.youtube-nocookie.com'];
const askEveryMs = 1_500;
const listening = JSON.stringify({ event: 'listening', id: 1, channel: 'widget' });

/** Follows the video site's player in a frame. `playingAt` is its last reported second, while it plays. */
export function followEmbed(frame: () => HTMLIFrameElement | null, start: number) {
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
