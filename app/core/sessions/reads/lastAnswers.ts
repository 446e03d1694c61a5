import { knownMove } from '~/core/net/routing/moved';
import { serverStatusMark } from '~/core/net/routing/serverStatus';
import type { ServerInUse } from '~/core/pairing/pairings';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { mergeUnique } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { sleep } from '~/lib/time';

/** What a server answered last. */
interface LastAnswer<T> {
  res?: T;
  /** When that was asked for, in ms. */
  askedAt: number;
  /** How many of its requests have failed since. */
  failures: number;
}

export interface ServerResult<T> extends LastAnswer<T> {
  /** Absent for the current server when it is not among the paired ones. */
  server?: ServerInUse;
}

/** How long a screen waits for its slower servers, in ms. Later answers count in the next read. */
const waitMs = 3_000;

/** The servers for which a screen has stopped waiting, and which have not answered since. */
const overdue = serverStore<readonly string[]>([]);

/** Whether the things of another server are missing on screen because it is slow. */
export const isOverdue = (base: string) => overdue.get().includes(base);
export const useIsOverdue = (base: string) => useStore(overdue, () => isOverdue(base));

/** The server at its present address: it may have moved while it was asked. */
export const atPresentAddress = (server: ServerInUse): ServerInUse => ({
  ...server,
  base: knownMove(server.base) ?? server.base,
});

/**
 * Sends one request to several servers, and keeps the last answer of each. Returns a function that starts the requests;
 * what that returns waits a little for them, and gives what each server answered last.
 */
export function lastAnswers<T>(request: (server: ServerInUse) => Promise<T>) {
  /** By the server's address. */
  const answers = serverStore<ReadonlyMap<string, LastAnswer<T>>>(new Map());
  const pending = serverStore<ReadonlyMap<string, Promise<void>>>(new Map());
  const none: LastAnswer<T> = { askedAt: Number.NEGATIVE_INFINITY, failures: 0 };
  const lastOf = (base: string) => answers.get().get(base) ?? none;

  /** Joins the request under way, so that a silent server doesn't collect one for every read. */
  function ask(server: ServerInUse): Promise<void> {
    const { base } = server;
    const underWay = pending.get().get(base);
    if (underWay) return underWay;
    const isSameServer = sameServerCheck();
    const askedAt = Date.now();
    const settle = (next: LastAnswer<T>) => {
      if (!isSameServer()) return;
      pending.set((all) => new Map([...all].filter(([other]) => other !== base)));
      answers.set((all) => new Map(all).set(base, next));
      overdue.set((bases) => (bases.includes(base) ? bases.filter((other) => other !== base) : bases));
    };
    const asked = request(server).then(
      (res) => settle({ res, askedAt, failures: 0 }),
      () => settle({ ...lastOf(base), failures: lastOf(base).failures + 1 }),
    );
    pending.set((all) => new Map(all).set(base, asked));
    return asked;
  }

  return (servers: ServerInUse[]) => {
    // One that was offline a moment ago is asked again, but not waited for.
    const awaited = servers.flatMap((server) => {
      const isOffline = serverStatusMark(server.base) === 'offline';
      const asked = ask(server);
      return isOffline ? [] : asked;
    });
    return async (signal?: AbortSignal) => {
      if (awaited.length) await Promise.race([Promise.all(awaited), sleep(waitMs, signal)]);
      const missing = servers.map(({ base }) => base).filter((base) => pending.get().has(base) && !lastOf(base).res);
      if (missing.length && !signal?.aborted) overdue.set((bases) => mergeUnique(bases, missing));
      return servers.map((server) => ({ server: atPresentAddress(server), ...lastOf(server.base) }));
    };
  };
}
