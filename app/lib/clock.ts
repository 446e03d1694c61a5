import { useEffect, useState } from 'react';

/** The device's time in ms, read again at an interval while enabled. */
export function useTicker(enabled: boolean, intervalMs: number): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(() => setNow(Date.now()), intervalMs);
    return () => clearInterval(timer);
  }, [enabled, intervalMs]);
  return now;
}

/** The same in seconds, as the servers count, for ages and deadlines on screen. */
export const useNow = (stepSeconds: number): number => Math.floor(useTicker(true, stepSeconds * 1_000) / 1_000);
