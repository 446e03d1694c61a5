import { useEffect, useState } from 'react';
import { fetchMusicState, type MusicState } from '~/core/api/media/music';
import { startPoller } from '~/lib/async/poller';

/** The server player's state, and when it was received (ms). */
interface MusicResult {
  data: MusicState;
  at: number;
}

const pollMs = 3_000;

/** Polls the server's player while `enabled`. The setter takes the state returned by an action. */
export function useMusicPoll(enabled: boolean) {
  const [result, setResult] = useState<MusicResult | null>(null);
  useEffect(() => {
    if (!enabled) return;
    const read = async (signal: AbortSignal) => {
      const askedAt = Date.now();
      const data = await fetchMusicState(signal).catch(() => null);
      const polled = data && { data, at: Date.now() };
      // An action that was answered meanwhile knows better, or a pause would show as playing again.
      if (!signal.aborted) setResult((known) => (known && known.at > askedAt ? known : polled));
    };
    const poller = startPoller(read, () => pollMs);
    return () => {
      poller.stop();
      setResult(null);
    };
  }, [enabled]);
  const record = (data: MusicState) => setResult({ data, at: Date.now() });
  return [enabled ? result : null, record] as const;
}
