import { type Bridge, fetchBridges } from '~/core/api/people/bridges';
import { requestHooks } from '~/core/net/requestHooks';
import { currentServerBase } from '~/core/pairing/serverBase';
import { serverStore } from '~/core/pairing/serverStore';

const freshMs = 60_000;

interface Reading {
  /** The server that was asked. */
  base: string;
  bridges: Promise<Bridge[] | null>;
  /** When the answer came, in ms; absent while the request runs. */
  at?: number;
}

const latest = serverStore<Reading | undefined>(undefined);

/** The server's bridges, asked for at most once a minute. Null after a failure, which is remembered like an answer. */
export function loadBridges(): Promise<Bridge[] | null> {
  // On a settings page the request may go to another server than the current one.
  const base = requestHooks.choice.serverFor('/bridges') ?? currentServerBase();
  const known = latest.get();
  if (known?.base === base && (known.at === undefined || Date.now() - known.at < freshMs)) return known.bridges;

  const bridges = fetchBridges()
    .then((answer) => answer.bridges)
    .catch(() => null)
    .finally(() => latest.set((now) => (now?.bridges === bridges ? { ...now, at: Date.now() } : now)));
  latest.set({ base, bridges });
  return bridges;
}

/** Drops the cached answer. A request that is running still fills the cache. */
export const forgetBridges = () => latest.set((now) => (now?.at === undefined ? now : undefined));
