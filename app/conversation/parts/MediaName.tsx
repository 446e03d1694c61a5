/*
 * Draws an attachment as a paperclip with a label, from untyped data that is parsed first, and
 * puts the transcript below if there is one.
 */
import { Paperclip } from 'lucide-react';
import * as v from 'valibot';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { texts } from '~/lib/data/fields';
import { own } from '~/lib/data/records';

const kinds: Record<string, TextKey> = {
  image: 'thread.media.image',
  video: 'thread.media.video',
  audio: 'thread.media.audio',
  voice: 'thread.media.voice',
  file: 'thread.media.file',
};

const media = v.object(texts('kind', 'name', 'transcript'));

/** What someone sent beside words, by its name, and what was said in it. */
export function MediaName({ data }: { data: Record<string, unknown> }) {
  const t = useTranslate();
  const { kind, name, transcript } = v.parse(media, data);
  // A kind that is not in the table adds no class of its own, and without a name it is labelled as
  // a file.
  return (
    <div className={own(kinds, kind) ? `room-media ${kind}` : 'room-media'}>
      <Paperclip />
      <span>{name || t(own(kinds, kind) ?? 'thread.media.file')}</span>
      {transcript && <p>{transcript}</p>}
    </div>
  );
}
