import { Film, Play, Square } from 'lucide-react';
import { toggleClip, usePlayingClip } from '~/core/files/clips';
import { PlayMark } from '~/files/video/PlayMark';
import { showInViewer } from '~/files/viewer/viewerItem';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { showDirectionMarks } from '~/lib/text';
import { Button } from '~/shell/ui/Button';
import { videoLinkFor } from './uploadCache';

/** A file that has been sent, and the server that holds it. */
export interface SentFile {
  name: string;
  path: string;
  server: string | null;
}

/** A video's first frame, which opens the viewer. Until the server has given a link it is a key that asks again. */
export function VideoChip({ name, path, server }: SentFile) {
  const t = useTranslate();
  const load = useLoad([path, server], () => videoLinkFor(path, server));
  const link = load.data;
  if (!link) {
    return (
      <li title={showDirectionMarks(path)}>
        <Button className="file-chip" waits={load.loading} onClick={load.reload}>
          <Film aria-hidden />
          <span className="file-name">{name}</span>
        </Button>
      </li>
    );
  }
  // The link may have lapsed while the chip was on screen.
  const open = async () => showInViewer({ src: '', name, video: (await videoLinkFor(path, server)) ?? link });
  return (
    <li className="file-tile" title={showDirectionMarks(path)} data-own-pinch="">
      <button type="button" data-testid="video-chip" aria-label={t('composer.playVideo', { name })} onClick={open}>
        <video src={`${link}#t=0.1`} muted playsInline preload="metadata" disablePictureInPicture tabIndex={-1} />
        <PlayMark />
      </button>
    </li>
  );
}

/** A key that plays a sound, or stops it. */
export function AudioClipChip({ name, path, server }: SentFile) {
  const t = useTranslate();
  const playing = usePlayingClip() === path;
  const Icon = playing ? Square : Play;
  return (
    <li className={playing ? 'on' : undefined} title={showDirectionMarks(path)}>
      <button
        type="button"
        className="file-chip"
        data-testid="audio-chip"
        aria-label={`${t(playing ? 'thread.stopClip' : 'thread.playClip')} ${name}`}
        aria-pressed={playing}
        onClick={() => toggleClip(path, server)}
      >
        <Icon aria-hidden fill="currentColor" />
        <span className="file-name">{name}</span>
      </button>
    </li>
  );
}
