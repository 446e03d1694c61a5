import type { MediaPart } from '~/core/thread/messageTypes';
import { formatClock } from '~/i18n/formatClock';
import type { TextKey } from '~/i18n/runtime';

export const kindLabel = ({ kind }: MediaPart): TextKey => `thread.media.${kind}`;

/** Only a file goes by its name: those of photos and recordings are made up by the sender's phone. */
export const shownName = ({ kind, name }: MediaPart) => (kind === 'file' && name) || undefined;

const formatMediaDuration = (ms: number) => formatClock(Math.round(ms / 1000));

const megabyte = 1024 * 1024;

export function formatMediaSize(bytes: number): string {
  if (bytes < megabyte) return `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return `${(bytes / megabyte).toFixed(bytes < 10 * megabyte ? 1 : 0)} MB`;
}

/** The duration and the size, as far as they are known. */
export const mediaFacts = ({ duration, size }: Pick<MediaPart, 'duration' | 'size'>) =>
  [duration && formatMediaDuration(duration), size && formatMediaSize(size)].filter(Boolean).join(' · ');
