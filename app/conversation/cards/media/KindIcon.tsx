import { FileText, Image, Mic, Music, Play } from 'lucide-react';
import type { MediaPart } from '~/core/thread/messageTypes';

const icons = { image: Image, video: Play, voice: Mic, audio: Music, file: FileText };

/** The round sign at the start of a media card. */
export function KindIcon({ kind }: Pick<MediaPart, 'kind'>) {
  const Icon = icons[kind];
  return (
    <span className="room-media-icon" aria-hidden="true">
      <Icon />
    </span>
  );
}
