import { type Bridge, fetchBridges } from '~/core/api/people/bridges';
import { currentServerBase } from '~/core/pairing/serverBase';
import { serverStore } from '~/core/pairing/serverStore';

const freshMs = 60_000;

interface Reading {
  bridges: Promise<Bridge[] | null>;
  /** When the answer came, in ms; absent while the request runs. */
  at?: number;
}

const latest = serverStore<Reading | undefined>(undefined);

/** The current server's bridges, asked for at most once a minute. Null after a failure, which is remembered like an answer. */
export function loadBridges(): Promise<Bridge[] | null> {
  const known = latest.get();
  if (known && (known.at === undefined || Date.now() - known.at < freshMs)) return known.bridges;

  const bridges = fetchBridges({ at: currentServerBase() })
    .then((answer) => answer.bridges)
    .catch(() => null)
    .finally(() => latest.set((now) => (now?.bridges === bridges ? { ...now, at: Date.now() } : now)));
  latest.set({ bridges });
  return bridges;
}

/** Drops the cached answer. A request that is running still fills the cache. */
export const forgetBridges = () => latest.set((now) => (now?.at === undefined ? now : undefined));
