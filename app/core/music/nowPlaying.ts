import type { MusicState } from '~/core/api/media/music';

type Playing = MusicState['now'];

/** Whether the player has something in it, playing or paused. */
export const nowPlayingShown = (now: Playing): now is NonNullable<Playing> =>
  now?.pos_ms !== undefined && Boolean(now.title || now.uri || now.chapter);

const joined = (...words: string[]) => words.filter(Boolean).join(' · ');

/** What plays, on one line. */
export function nowPlayingWords({ chapter, artist, song, title, uri }: NonNullable<Playing>): string {
  const words = (artist && song) || title || uri;
  return chapter ? joined(chapter, words) : joined(words, artist);
}

const restartMs = 3_000;

/** Which of the previous and next buttons are enabled; `playedMs` is the position in the current track. */
export function musicStepKeys({ now, radio }: Pick<MusicState, 'now' | 'radio'>, playedMs: number) {
  const queue = now?.queue;
  if (!queue) return { prev: true, next: true };
  return { prev: queue.pos > 0 || playedMs > restartMs, next: radio?.on === true || queue.pos + 1 < queue.count };
}
