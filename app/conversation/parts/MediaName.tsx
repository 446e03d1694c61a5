import { Paperclip } from 'lucide-react';
import { type TextKey, useTranslate } from '~/i18n/runtime';

const kinds: Record<string, TextKey> = {
  image: 'thread.media.image',
  video: 'thread.media.video',
  audio: 'thread.media.audio',
  voice: 'thread.media.voice',
};

/** What someone sent beside words, by its name, and what was said in it. */
export function MediaName({ data }: { data: Record<string, unknown> }) {
  const t = useTranslate();
  const kind = t(kinds[String(data.kind)] ?? 'thread.media.file');
  return (
    <div className={`room-media ${String(data.kind)}`}>
      <Paperclip />
      <span>{typeof data.name === 'string' && data.name ? data.name : kind}</span>
      {typeof data.transcript === 'string' && <p>{data.transcript}</p>}
    </div>
  );
}
