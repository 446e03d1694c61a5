import type { MediaDownload, MusicState, NowPlaying } from '~/core/api/media/music';
import { musicStepKeys } from '~/core/api/media/nowPlaying';
import type { ActionFields } from '~/core/api/media/transport';
import type { AudioOutput } from '~/core/api/speech/audioOutputs';
import { formatPlayTime } from '~/i18n/formatClock';

const chapterToleranceMs = 500;

/** What the player is expected to do, from a tap until its answer. */
interface Overlay {
  pos_ms?: number;
  paused: boolean;
  at: number;
}

/** What the position is computed from. */
export interface Playback {
  data?: MusicState;
  /** When `data` arrived, in ms. */
  at: number;
  overlay?: Overlay;
}

/** What is loaded, provided that the player can be read. */
export const positioned = (data: MusicState | undefined): NowPlaying | undefined =>
  data?.now?.pos_ms === undefined ? undefined : data.now;

export const isPaused = ({ data, overlay }: Playback) => overlay?.paused ?? data?.now?.paused === true;

export const isRadioAvailable = (data: MusicState | undefined) => data?.radio?.available !== false;

/** The position in ms at a time of the page's clock. */
export function positionAt(playback: Playback, time: number): number | undefined {
  const { data, overlay } = playback;
  const now = data?.now;
  if (now?.pos_ms === undefined) return undefined;
  const [base, since] = overlay?.pos_ms === undefined ? [now.pos_ms, playback.at] : [overlay.pos_ms, overlay.at];
  const elapsed = isPaused(playback) ? 0 : Math.max(0, time - since);
  return Math.min(base + elapsed, now.dur_ms || Infinity);
}

/** The overlay that an action sets; none for an action whose outcome can't be foreseen. */
export function overlayFor(playback: Playback, action: string, { to, by }: ActionFields, at: number) {
  const position = positionAt(playback, at);
  const paused = isPaused(playback);
  if (action === 'seek' && typeof to === 'number') return { pos_ms: to * 1_000, paused, at };
  if (action === 'seek-by' && typeof by === 'number' && position !== undefined) {
    return { pos_ms: Math.max(0, position + by * 1_000), paused, at };
  }
  if (action === 'pause' || action === 'resume') return { pos_ms: position, paused: action === 'pause', at };
  return undefined;
}

/** Whether the player can go to the previous or the next track, as of its last answer. */
export const canStep = (playback: Playback, to: 'prev' | 'next') =>
  playback.data !== undefined && musicStepKeys(playback.data, positionAt(playback, playback.at) ?? 0)[to];

/** The index of the chapter at a position; -1 without a position or chapters. */
export const chapterIndex = (chapters: MusicState['chapters'], position: number | undefined) =>
  position === undefined ? -1 : chapters.findLastIndex(({ start_ms }) => start_ms <= position + chapterToleranceMs);

export function chapterTitle({ chapters, now }: MusicState, position: number | undefined): string {
  if (position === undefined) return '';
  const chapter = chapters.length > 1 ? chapters[chapterIndex(chapters, position)] : undefined;
  return chapter?.title ?? now?.chapter ?? '';
}

/** The song's own name is the better title, but only together with its artist. */
export const playingTitle = ({ song, artist, title, uri }: NowPlaying) => (artist && song) || title || uri;

/** "1:05 / 3:20", or the position alone when the length is unknown. */
export const positionText = (position: number | undefined, length: number | undefined) =>
  [formatPlayTime(position), length ? formatPlayTime(length) : ''].filter(Boolean).join(' / ');

export const whereLabel = (output: AudioOutput | undefined, name: string) =>
  output?.options.find((option) => option.name === name)?.label || name;

/** The label of the output that music plays on; empty when the server names none. */
export const outputLabel = (output: AudioOutput | undefined) =>
  whereLabel(output, output?.current || (output?.overridden && output.next) || '');

export const findDownload = (downloads: readonly MediaDownload[], id: string | undefined, purpose: string) =>
  id ? downloads.find((download) => download.id === id && download.purpose === purpose) : undefined;

/** Whether playback waits for this download. */
export const holdsUpPlayback = ({ purpose }: MediaDownload) => purpose === 'music' || purpose === 'book';

/** The downloads that playback waits for come first. */
export const orderDownloads = (downloads: readonly MediaDownload[]) => [
  ...downloads.filter(holdsUpPlayback),
  ...downloads.filter((download) => !holdsUpPlayback(download)),
];

export const downloadPctText = (pct: number | undefined) => (pct === undefined ? '…' : `${Math.round(pct)}%`);
