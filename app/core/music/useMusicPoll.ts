import { useState } from 'react';
import { fetchMusicState, type MusicState } from '~/core/api/media/music';
import { usePoller } from '~/lib/async/poller';

/** The server player's state, and when it was received (ms). */
interface MusicResult {
  data: MusicState;
  at: number;
  /** The poll after it failed. One lost answer says nothing about the player, a second one ends the state. */
  missed?: boolean;
}

const pollMs = 3_000;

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
    () => pollMs,
    { enabled },
  );
  const record = (data: MusicState) => {
    poller.restart();
    setResult({ data, at: Date.now() });
  };
  return [result, record] as const;
}
