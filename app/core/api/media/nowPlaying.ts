import { useState } from 'react';
import { usePoller } from '~/lib/async/poller';
import { fetchMusicState, type MusicState } from './music';
import { playerPollMs, restartMs } from './musicChanges';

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

/** Which of the previous and next buttons are enabled; `playedMs` is the position in the current track. */
export function musicStepKeys({ now, radio }: Pick<MusicState, 'now' | 'radio'>, playedMs: number) {
  const queue = now?.queue;
  if (!queue) return { prev: true, next: true };
  return { prev: queue.pos > 0 || playedMs > restartMs, next: radio?.on === true || queue.pos + 1 < queue.count };
}

/** The server player's state, and when it was received (ms). */
interface MusicResult {
  data: MusicState;
  at: number;
  /** The poll after it failed. One lost answer says nothing about the player, a second one ends the state. */
  missed?: boolean;
}

/** Polls the server's player while `enabled`. The setter takes the state returned by an action. */
export function useMusicPoll(enabled: boolean) {
  const [result, setResult] = useState<MusicResult | null>(null);
  if (!enabled && result) setResult(null);
  const poller = usePoller(
    async (signal) => {
      const data = await fetchMusicState(signal).catch(() => null);
      if (signal.aborted) return;
      if (data) setResult({ data, at: Date.now() });
      else setResult((known) => (known && !known.missed ? { ...known, missed: true } : null));
    },
    playerPollMs,
    { enabled },
  );
  const record = (data: MusicState) => {
    poller.restart();
    setResult({ data, at: Date.now() });
  };
  return [result, record] as const;
}
